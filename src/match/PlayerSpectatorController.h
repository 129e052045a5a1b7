#pragma once

#include <string>
#include <vector>

#include "core/ActionScheduler.h"
#include "engine/Lifetime.h"
#include "engine/Signal.h"
#include "net/GameNetworkBehaviour.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

class MainPlayerHolder;

// Through this object the downed and the dead stay in the match. It goes wherever the player is whom they
// watch: a living team-mate, else whoever has beaten the one watched before, else anybody alive.
class PlayerSpectatorController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server
  void SetTeamId(std::string teamId) { _teamId = std::move(teamId); }
  void SetTarget(SceneObject* player);

  // Client: `mainPlayer` follows the player that is watched.
  void Setup(MainPlayerHolder& mainPlayer) { _mainPlayer = &mainPlayer; }
  // Client: to the next player or the previous one, three times a second at most.
  void ChangePlayer(bool previous) { CmdChangePlayer(previous); }

protected:
  void StartServerCallback() override;
  void FixedUpdateLoop() override;
  void OnDestroy() override;

private:
  std::vector<SceneObject*> PossiblePlayersToSpectate() const;
  bool HasTeam() const;
  void OnCmdChangePlayer(bool previous);
  void OnLostTarget(SceneObject* attacker);
  void OnChangeTarget(Skelder::NetId target);
  void RefreshTarget(Skelder::NetId target);

  Synced<Skelder::NetId> _targetNetId{this, 0, &PlayerSpectatorController::OnChangeTarget};
  Command<bool> CmdChangePlayer{this, "CmdChangePlayer", &PlayerSpectatorController::OnCmdChangePlayer};

  // Server
  std::string _teamId;
  Ref<SceneObject> _target;
  std::vector<Connection> _targetsHealth;
  Skelder::Tick _changedAt;

  // Client
  MainPlayerHolder* _mainPlayer = nullptr;
  Ref<SceneObject> _shown;
  bool _isShowing = false;
  // Who has just fallen sees it for two seconds before the picture moves on.
  ActionScheduler _refreshTarget{20,
                                 [this] {
                                   _isShowing = true;
                                   if (!_shown) RefreshTarget(_targetNetId);
                                 },
                                 120};
};

// The spectator of this client while it has one.
class SpectatorHolder final : public NetworkBehaviourHolder<PlayerSpectatorController> {
public:
  void SetupNewSpectator(SceneObject& object) {
    object.Get<PlayerSpectatorController>()->AddStartLocalPlayerHandler(_lifetime.Bind(
        [this](SceneObject& spectator) { SetBehaviour(spectator.Get<PlayerSpectatorController>()); }));
  }
  void ChangePlayer(bool previous) {
    if (Behaviour()) Behaviour()->ChangePlayer(previous);
  }

private:
  Lifetime _lifetime;
};

}  // namespace Skelder
