#include "screens/Register.h"

namespace Skelder {

void AddRewardComponents(ComponentRegistry&) {}

void AddRewardScreens(ViewControllerFactory&) {}

}  // namespace Skelder
