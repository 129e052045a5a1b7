#include "screens/Register.h"

namespace Skelder {

void AddFriendsComponents(ComponentRegistry&) {}

void AddFriendsScreens(ViewControllerFactory&) {}

}  // namespace Skelder
