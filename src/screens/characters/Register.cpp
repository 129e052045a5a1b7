#include "screens/Register.h"

namespace Skelder {

void AddCharacterComponents(ComponentRegistry&) {}

void AddCharacterScreens(ViewControllerFactory&) {}

}  // namespace Skelder
