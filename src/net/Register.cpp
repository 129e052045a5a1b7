#include "engine/Template.h"
#include "engine/net/NetworkIdentity.h"
#include "match/MatchComponents.h"
#include "net/NetworkProximityController.h"
#include "net/TimeMachineTransformController.h"

namespace Skelder {

void RegisterNetComponents(ComponentRegistry& registry) {
  registry.Add<NetworkIdentity>();
  registry.Add<NetworkProximityController>();
  registry.Add<TimeMachineTransformController>();
}

}  // namespace Skelder
