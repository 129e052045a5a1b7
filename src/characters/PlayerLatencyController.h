#pragma once

#include <algorithm>

#include "core/ActionScheduler.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// Tells the server by how many ticks the player's client shows the match late. The server uses this to plan
// what both must do on the same tick.
class PlayerLatencyController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server only: 0 until the first report.
  int32_t LatencyTicks() const { return _latencyTicks; }
  // Server only: returns how long ago the player can have sent what arrives now. Believe no earlier time that
  // its client names.
  static Ticks LongestWayFrom(const SceneObject& player);

protected:
  void StartCallback() override;
  void StartLocalPlayerCallback() override { SetEnabled(!IsServer()); }
  void FixedUpdateLoop() override { _syncScheduler.Step(); }

private:
  void SyncLatency();
  // Limit it, because a cheat could claim a long delay and hit players where they were long ago.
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
