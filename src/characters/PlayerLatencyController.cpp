/*
 * Reports the client's delay to the server and limits how old the server takes an arriving message
 * to be.
 */
#include "characters/PlayerLatencyController.h"

namespace Skelder {

void PlayerLatencyController::StartCallback() {
  if (IsServer() || !IsLocalPlayer()) SetEnabled(false);
}

Ticks PlayerLatencyController::LongestWayFrom(const SceneObject& player) {
  constexpr Ticks Longest(24);
  const auto* latency = player.Get<PlayerLatencyController>();
  const NetworkConnection* owner = latency ? latency->ConnectionToClient() : nullptr;
  // Without the component or a client's connection, the answer is 0 ticks.
  if (!owner) return {};
  return std::min(Longest, Ticks::RoundedUpFromMilliseconds(owner->PingMilliseconds()));
}

void PlayerLatencyController::SyncLatency() {
  CmdRefreshLatency(ClampTo<uint8_t>(Lerp()));
}

}  // namespace Skelder
