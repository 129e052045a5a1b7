#include "screens/Register.h"

#include "screens/chests/ChestCellView.h"
#include "screens/chests/ChestPopupViewController.h"
#include "screens/chests/OpenChestViewController.h"

namespace Skelder {

void AddChestComponents(ComponentRegistry& registry) {
  registry.Add<ChestCellBackground>();
  registry.Add<ChestCellView>();
  registry.Add<ChestPopupView>();
  registry.Add<KozzuOpeningChest>();
  registry.Add<KozzuLootCoin>();
  registry.Add<OpenChestViewNewCharacterInfo>();
  registry.Add<KozzuChestCeremonialVisuals>();
  registry.Add<OpenChestView>();
}

void AddChestScreens(ViewControllerFactory& screens) {
  screens.Add<ChestPopupViewController>(ChestPopup);
  screens.Add<OpenChestViewController>(OpenChest);
  screens.Add<OpenChestViewController>(ShowLoot);
}

}  // namespace Skelder
