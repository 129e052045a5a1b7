#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Math.h"
#include "engine/Tick.h"

namespace protos {
class GetPlayerProfileAnswer;
}

namespace Skelder {

class SceneObject;

// The bot that the lobby needs next.
struct BotWish {
  int32_t AveragePlayerTrophies = 0, AverageCharTrophies = 0;  // of the people in the match
  std::string Team;                                            // "" for a new one
  std::optional<Vec3> Place;                                   // where its team stands
};

// The referee has objects made for the arena through this. A match without bots, drops or a zone leaves
// theirs out.
class IMatchSpawner {
public:
  virtual ~IMatchSpawner() = default;
  // A player's object, not yet on the network: the referee gives it to its connection.
  virtual SceneObject& SpawnRealPlayer(const protos::GetPlayerProfileAnswer& profile) = 0;
  // One through which a player watches, not yet on the network either.
  virtual SceneObject* SpawnPlayerSpectator() { return nullptr; }

  // In the lobby
  virtual void SpawnRedZone(Tick) {}
  virtual void MoveRedZoneStart(Tick) {}
  // It waits until it is woken. Null when there are no bots.
  virtual SceneObject* SpawnBot(const BotWish&) { return nullptr; }

  // At the start of the match
  virtual void EndLobby() {}
  virtual void SpawnDroppables() {}
  virtual std::vector<SceneObject*> SpawnGuards(int32_t /*averagePlayerTrophies*/) { return {}; }
  virtual void WakeBot(SceneObject&) {}
};

}  // namespace Skelder
