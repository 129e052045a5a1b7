#include "screens/Register.h"

namespace Skelder {

void AddMatchmakingComponents(ComponentRegistry&) {}

void AddMatchmakingScreens(ViewControllerFactory&) {}

}  // namespace Skelder
