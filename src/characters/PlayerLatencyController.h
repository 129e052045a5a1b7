#pragma once

#include <algorithm>

#include "core/ActionScheduler.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// Tells the server with how many ticks of delay its player's client shows the match. What server and owner
// must do on the same tick is scheduled that far ahead.
class PlayerLatencyController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server: 0 until the first report.
  int32_t LatencyTicks() const { return _latencyTicks; }

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override { _syncScheduler.Step(); }

private:
  void SyncLatency();
  // The client's own word: with a long delay it would reach into the past, and see its aims run ahead.
  void OnCmdRefreshLatency(uint8_t latencyTicks) {
    constexpr uint8_t Longest = 12;
    _latencyTicks = std::min(latencyTicks, Longest);
  }

  Command<uint8_t> CmdRefreshLatency{this, "CmdRefreshLatency", &PlayerLatencyController::OnCmdRefreshLatency,
                                     Channel::Unreliable};
  ActionScheduler _syncScheduler{30, [this] { SyncLatency(); }};
  uint8_t _latencyTicks = 0;
};

}  // namespace Skelder
