#include "screens/Register.h"

#include "screens/lobby/BadgeSystem.h"
#include "screens/lobby/CharTextureRenderer.h"
#include "screens/lobby/Character3dView.h"
#include "screens/lobby/EquippedLoadoutView.h"
#include "screens/lobby/LeagueBadgeView.h"
#include "screens/lobby/ProviderButton.h"
#include "screens/lobby/UpgradeBar.h"

namespace Skelder {

void AddLobbyComponents(ComponentRegistry& registry) {
  registry.Add<Character3dView>();
  registry.Add<CharTextureRenderer>();
  registry.Add<UpgradeBar>();
  registry.Add<LeagueBadgeView>();
  registry.Add<BadgeView>();
  registry.Add<ProviderButton>();
  registry.Add<EquippedLoadoutItemCell>();
  registry.Add<EquippedLoadoutView>();
}

void AddLobbyScreens(ViewControllerFactory&) {}

}  // namespace Skelder
