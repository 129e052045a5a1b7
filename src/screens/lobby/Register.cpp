#include "screens/Register.h"

#include "screens/lobby/BadgeSystem.h"
#include "screens/lobby/Celebrations.h"
#include "screens/lobby/CharTextureRenderer.h"
#include "screens/lobby/CharUpgradeButton.h"
#include "screens/lobby/Character3dView.h"
#include "screens/lobby/EquippedLoadoutView.h"
#include "screens/lobby/LeagueBadgeView.h"
#include "screens/lobby/LoadoutItemCell.h"
#include "screens/lobby/ProviderButton.h"

namespace Skelder {

void AddLobbyComponents(ComponentRegistry& registry) {
  registry.Add<Character3dView>();
  registry.Add<CharTextureRenderer>();
  registry.Add<UpgradeBar>();
  registry.Add<LeagueBadgeView>();
  registry.Add<BadgeView>();
  registry.Add<ProviderButton>();
  registry.Add<CharUpgradeButton>();
  registry.Add<ItemCard>();
  registry.Add<LoadoutItemCell>();
  registry.Add<EquippedLoadoutItemCell>();
  registry.Add<EquippedLoadoutView>();
  registry.Add<CelebrationPopup>();
  registry.Add<LevelUpCelebrationContent>();
}

void AddLobbyScreens(ViewControllerFactory&) {}

}  // namespace Skelder
