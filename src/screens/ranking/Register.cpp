#include "screens/Register.h"

namespace Skelder {

void AddRankingComponents(ComponentRegistry&) {}

void AddRankingScreens(ViewControllerFactory&) {}

}  // namespace Skelder
