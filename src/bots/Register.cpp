#include "match/MatchComponents.h"

namespace Skelder {

void RegisterBotComponents(ComponentRegistry&) {}

}  // namespace Skelder
