#pragma once

#include "characters/Health.h"
#include "match/PlayerObservers.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

enum class PlayerGameResultType : uint8_t { InGame = 0, Winner = 1, Loser = 2 };

// Counts a player's kills and how long it survived. Informs the player's other components when it has won or
// lost.
class PlayerStatsController final : public GameNetworkBehaviour, public HealthObserver, public IKill {
public:
  uint8_t Kills() const { return _kills; }
  // Since the lobby opened.
  int32_t TimeSurvivedInSeconds() const {
    return (_deadTime.Get() != Skelder::Tick() ? _deadTime.Get() : Tick()).Value / 60;
  }

  // Server
  void KillPlayer(SceneObject&) override { _kills = static_cast<uint8_t>(_kills + 1); }
  void SetPlayerResultType(PlayerGameResultType type) { _gameResult = type; }
  void OnDied(SceneObject*) override {
    if (IsServer()) _deadTime = Tick();
  }

private:
  void OnChangePlayerGameResult(PlayerGameResultType result) {
    GetObject().Each<IPlayerGameResult>([result](IPlayerGameResult& observer) {
      if (result == PlayerGameResultType::Winner) observer.OnPlayerWin();
      if (result == PlayerGameResultType::Loser) observer.OnPlayerLost();
    });
  }

  Synced<uint8_t> _kills{this};
  Synced<Skelder::Tick> _deadTime{this};  // 0 while the player is alive
  Synced<PlayerGameResultType> _gameResult{this, PlayerGameResultType::InGame,
                                           &PlayerStatsController::OnChangePlayerGameResult};
};

}  // namespace Skelder
