#include "match/MatchComponents.h"

namespace Skelder {

void RegisterItemComponents(ComponentRegistry&) {}

}  // namespace Skelder
