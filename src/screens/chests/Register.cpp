#include "screens/Register.h"

#include "screens/chests/ChestCellView.h"

namespace Skelder {

void AddChestComponents(ComponentRegistry& registry) {
  registry.Add<ChestCellView>();
}

void AddChestScreens(ViewControllerFactory&) {}

}  // namespace Skelder
