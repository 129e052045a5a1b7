/*
 * Sends the players' states from the server and measures on the client how late they arrive. On
 * the server, FixedUpdateLoop counts steps, and SendStates gathers one list for each remote
 * connection. On a client, the same loop notes the time of the step and looks for a stall, while
 * OnSyncPositions passes each state to its MovementController. The two client parts share the time
 * of the last step and the newest tick received.
 */
#include "characters/MovementSyncController.h"

#include <algorithm>

#include "characters/MovementController.h"
#include "core/DebugOptions.h"
#include "net/NetworkStatusManager.h"

namespace Skelder {

namespace {
constexpr int32_t SyncTickInterval = 3;
constexpr int32_t StalledSteps = 60;
}  // namespace

void MovementSyncController::FixedUpdateLoop() {
  if (!IsServer()) {
    _steppedAt = GetNetwork().Seconds();
    return DetectStall();
  }
  if (++_syncCounter < SyncTickInterval) return;
  _syncCounter = 0;
  SendStates();
}

void MovementSyncController::SendStates() {
  // Send even an empty list: the client takes silence for a lost connection.
  const auto movements = GetWorld().FindAll<MovementController>();
  std::vector<Audience> audiences;
  for (const auto& connection : GetNetwork().Server.Connections()) {
    // Connections left out here have no list, so the search below finds nothing for them and skips
    // them.
    if (!connection->IsReady() || connection->IsLocal()) continue;
    audiences.push_back({connection.get(), {}});
    audiences.back().States.reserve(movements.size());
  }
  for (const MovementController* movement : movements) {
    const NetworkIdentity* identity = movement->Identity();
    // Players that are disabled, for example after their death, or that nobody observes aren't
    // sent.
    if (!movement->IsEnabled() || !identity || identity->Observers().empty()) continue;
    SyncState state{identity->Id(), movement->GetCurrentState()};
    for (NetworkConnection* observer : identity->Observers()) {
      auto audience = std::ranges::find(audiences, observer, &Audience::Connection);
      if (audience != audiences.end()) audience->States.push_back(state);
    }
  }
  for (const Audience& audience : audiences)
    TargetRpcSyncPositions(audience.Connection, audience.States, Tick(), GetNetwork().Seconds());
}

void MovementSyncController::OnSyncPositions(const std::vector<SyncState>& states, Skelder::Tick tick,
                                             double time) {
  // This comes first, so that a message with a bad time changes nothing.
  if (!Core().GameLoop->IsInMatchTime(time)) throw WireError("positions of no sound time");
  // The channel is unreliable, so an older message may come after a newer one and must not turn
  // the tick back.
  _lastTickReceived = std::max(tick, _lastTickReceived);
  const DebugOptions& debug = DebugOptions::Of(GetWorld());
  Core().GameLoop->CustomLerp = debug.UseCustomLerp ? std::optional(debug.Lerp) : std::nullopt;
  // After a long frame, the snapshots of all that time are read at once. They weren't late.
  const double arrived = std::min(GetNetwork().Seconds(), _steppedAt + Clock::FixedStepSeconds);
  // If the last step was at 10.0 s and a long frame reads the message at 10.5 s, it counts as
  // arrived one fixed step after 10.0 s.
  Core().GameLoop->ReceivePing(arrived - time);
  for (const SyncState& state : states)
    if (auto* movement = GetNetwork().Find<MovementController>(state.PlayerNetId))
      movement->OnServerStateChange(state.State);
}

void MovementSyncController::DetectStall() {
  NetworkStatusManager& status = *Core().NetworkStatusManager;
  // As long as the shown tick isn't past the newest snapshot, there is still data to show. One
  // such step ends the problem, but it takes 60 steps in a row without data to report it.
  if (TickLerp() <= _lastTickReceived.Value) {
    _errorCounter = 0;
    status.RemoveStatusProblem(NetworkStatusManager::StatusProblemType::MovementSync);
  } else if (++_errorCounter >= StalledSteps) {
    status.AddStatusProblem(NetworkStatusManager::StatusProblemType::MovementSync);
  }
}

}  // namespace Skelder
