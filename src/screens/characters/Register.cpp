#include "screens/Register.h"

#include "screens/characters/LoadoutItemPopupView.h"
#include "screens/characters/SelectionMenuViewController.h"

namespace Skelder {

void AddCharacterComponents(ComponentRegistry& registry) {
  registry.Add<SelectionMenuView>();
  registry.Add<CharSelector>();
  registry.Add<CharStateView>();
  registry.Add<SelectionMenuStatsView>();
  registry.Add<CharSkillSlotView>();
  registry.Add<CharStatsSlotView>();
  registry.Add<CharStatAttributeCell>();
  registry.Add<CharSkillTooltipView>();
  registry.Add<CharWeaponTooltipView>();
  registry.Add<CharWeaponTooltipRarityView>();
  registry.Add<LoadoutSelectionView>();
  registry.Add<LoadoutItemDescriptor>();
  registry.Add<LoadoutItemPopupView>();
}

void AddCharacterScreens(ViewControllerFactory& screens) {
  screens.Add<SelectionMenuViewController>(SelectionMenu);
}

}  // namespace Skelder
