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

// The object through which a knocked-down or dead player watches the match. It follows a living team-mate;
// without one, the player who killed the last one it followed; otherwise any living player.
class PlayerSpectatorController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server
  void SetTeamId(std::string teamId) { _teamId = std::move(teamId); }
  void SetTarget(SceneObject* player);

  // Client only: `mainPlayer` will hold the player that is being watched.
  void Setup(MainPlayerHolder& mainPlayer) { _mainPlayer = &mainPlayer; }
  // Client only: changes to the next or previous player, at most three times a second.
  void ChangePlayer(bool previous) { CmdChangePlayer(previous); }

protected:
  void StartServerCallback() override;
  void FixedUpdateLoop() override;
  void OnDestroy() override;

private:
  std::vector<SceneObject*> PossiblePlayersToSpectate() const;
  bool HasTeam() const;
  void OnCmdChangePlayer(bool previous);
  void ChangeTarget(bool previous);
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
  // For the first two seconds, the player still sees its own fall.
  ActionScheduler _refreshTarget{20,
                                 [this] {
                                   _isShowing = true;
                                   if (!_shown) RefreshTarget(_targetNetId);
                                 },
                                 120};
};

// Gives the client's screens access to its spectator, if it has one.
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
