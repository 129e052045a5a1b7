#include "screens/Register.h"

namespace Skelder {

void AddOptionsComponents(ComponentRegistry&) {}

void AddOptionsScreens(ViewControllerFactory&) {}

}  // namespace Skelder
