#pragma once

// The match and its arena tell the components of a player through these.
namespace Skelder {

class SceneObject;

// On whoever has eliminated a player or guard; told on the server.
class IKill {
public:
  virtual ~IKill() = default;
  virtual void KillPlayer(SceneObject& killed) = 0;
};

// Also on items and barrels: whether a roof that this client draws hides the object.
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
