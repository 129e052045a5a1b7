#include "characters/PlayerLatencyController.h"

namespace Skelder {

void PlayerLatencyController::StartCallback() {
  if (IsServer() || !IsLocalPlayer()) SetEnabled(false);
}

Ticks PlayerLatencyController::LongestWay() const {
  constexpr Ticks Longest(24);
  const NetworkConnection* owner = ConnectionToClient();
  if (!owner) return {};
  return std::min(Longest, Ticks::RoundedUpFromMilliseconds(owner->PingMilliseconds()));
}

void PlayerLatencyController::SyncLatency() {
  CmdRefreshLatency(ClampTo<uint8_t>(Lerp()));
}

}  // namespace Skelder
