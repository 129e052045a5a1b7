#pragma once

// The interfaces through which the match and the arena inform a player's components.
namespace Skelder {

class SceneObject;

// Called on the server when the player has killed another player or a guard.
class IKill {
public:
  virtual ~IKill() = default;
  virtual void KillPlayer(SceneObject& killed) = 0;
};

// Called when a roof begins or stops hiding the object on this client. Items and barrels have it too.
class IBuilding {
public:
  virtual ~IBuilding() = default;
  virtual void OnEnterBuilding() = 0;
  virtual void OnExitBuilding() = 0;
};

class IPlayerGameResult {
public:
  virtual ~IPlayerGameResult() = default;
  virtual void OnPlayerWin() = 0;
  virtual void OnPlayerLost() = 0;
};

class IGameInfo {
public:
  virtual ~IGameInfo() = default;
  virtual void VictoryPose() = 0;
  virtual void KillOpponent() = 0;
};

}  // namespace Skelder
