#include "screens/Register.h"

namespace Skelder {

void AddRoadComponents(ComponentRegistry&) {}

void AddRoadScreens(ViewControllerFactory&) {}

}  // namespace Skelder
