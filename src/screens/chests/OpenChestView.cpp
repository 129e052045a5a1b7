#include "screens/chests/OpenChestView.h"

#include "presentation/sound/SoundsManager.h"

namespace Skelder {

void OpenChestView::Setup(const std::string& chestSprite, bool showTutorialHand) {
  SoundsManager::SetState(GetWorld(), "Open_Chest", "Open_Chest_State");
  SoundsManager::Play(SoundType::AmbientOpenChestStart, GetObject());
  _ceremonial->SetupCeremony(chestSprite, showTutorialHand);
}

void OpenChestView::OnDestroy() {
  SoundsManager::Play(SoundType::AmbientOpenChestStop, GetObject());
}

}  // namespace Skelder
