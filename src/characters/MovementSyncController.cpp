#include "characters/MovementSyncController.h"

#include <algorithm>

#include "characters/MovementController.h"
#include "net/NetworkStatusManager.h"

namespace Skelder {

namespace {
constexpr int32_t SyncTickInterval = 3;
constexpr int32_t StalledSteps = 60;
}  // namespace

void MovementSyncController::FixedUpdateLoop() {
  if (!IsServer()) return DetectStall();
  if (++_syncCounter < SyncTickInterval) return;
  _syncCounter = 0;
  SendStates();
}

void MovementSyncController::SendStates() {
  for (Audience& audience : _audiences) audience.States.clear();
  for (const MovementController* movement : GetWorld().FindAll<MovementController>()) {
    const NetworkIdentity* identity = movement->Identity();
    if (!movement->IsEnabled() || !identity || identity->Observers().empty()) continue;
    SyncState state{identity->Id(), movement->GetCurrentState()};
    for (NetworkConnection* observer : identity->Observers()) {
      if (observer->IsLocal()) continue;
      auto audience = std::ranges::find(_audiences, observer, &Audience::Connection);
      if (audience == _audiences.end()) audience = _audiences.insert(audience, {observer, {}});
      audience->States.push_back(state);
    }
  }
  std::erase_if(_audiences, [](const Audience& audience) { return audience.States.empty(); });
  for (const Audience& audience : _audiences)
    TargetRpcSyncPositions(audience.Connection, audience.States, Tick(), GetNetwork().Seconds());
}

void MovementSyncController::OnSyncPositions(const std::vector<SyncState>& states, Skelder::Tick tick,
                                             double time) {
  _lastTickReceived = std::max(tick, _lastTickReceived);
  Core().GameLoop->ReceivePing(GetNetwork().Seconds() - time);
  for (const SyncState& state : states)
    if (auto* movement = GetNetwork().Find<MovementController>(state.PlayerNetId))
      movement->OnServerStateChange(state.State);
}

void MovementSyncController::DetectStall() {
  NetworkStatusManager& status = *Core().NetworkStatusManager;
  if (TickLerp() <= _lastTickReceived.Value) {
    _errorCounter = 0;
    status.RemoveStatusProblem(NetworkStatusManager::StatusProblemType::MovementSync);
  } else if (++_errorCounter >= StalledSteps) {
    status.AddStatusProblem(NetworkStatusManager::StatusProblemType::MovementSync);
  }
}

}  // namespace Skelder
