#include "characters/PlayerLatencyController.h"

namespace Skelder {

void PlayerLatencyController::StartCallback() {
  if (IsServer() || !IsLocalPlayer()) SetEnabled(false);
}

void PlayerLatencyController::SyncLatency() {
  CmdRefreshLatency(ClampTo<uint8_t>(Lerp()));
}

}  // namespace Skelder
