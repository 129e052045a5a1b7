#include "match/MatchComponents.h"

namespace Skelder {

void RegisterDropComponents(ComponentRegistry&) {}

}  // namespace Skelder
