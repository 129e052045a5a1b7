#include "engine/Template.h"
#include "engine/net/NetworkIdentity.h"
#include "engine/net/ValueText.h"
#include "match/MatchComponents.h"
#include "net/NetworkProximityController.h"
#include "net/TimeMachineTransformController.h"

namespace Skelder {

void RegisterNetComponents(ComponentRegistry& registry) {
  registry.Add<NetworkIdentity>();
  registry.Add<NetworkProximityController>();
  registry.Add<TimeMachineTransformController>();
  ShowInLog<bool, uint8_t, int16_t, int32_t, NetId, float, Vec2, Vec3, Tick, Deadline>();
}

}  // namespace Skelder
