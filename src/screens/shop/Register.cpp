#include "screens/Register.h"

namespace Skelder {

void AddShopComponents(ComponentRegistry&) {}

void AddShopScreens(ViewControllerFactory&) {}

}  // namespace Skelder
