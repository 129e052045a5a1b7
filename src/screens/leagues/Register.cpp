#include "screens/Register.h"

namespace Skelder {

void AddLeagueComponents(ComponentRegistry&) {}

void AddLeagueScreens(ViewControllerFactory&) {}

}  // namespace Skelder
