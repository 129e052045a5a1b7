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

// Describes the next bot that the lobby needs.
struct BotWish {
  int32_t AveragePlayerTrophies = 0, AverageCharTrophies = 0;  // averages of the human players in the match
  std::string Team;                                            // "" for a new team
  std::optional<Vec3> Place;                                   // near its team-mates
};

// Creates the objects that the referee asks for. A match without bots, items or a zone doesn't override their
// functions.
class IMatchSpawner {
public:
  virtual ~IMatchSpawner() = default;
  // Returns the player's object without spawning it on the network. The referee spawns it for the player's
  // connection.
  virtual SceneObject& SpawnRealPlayer(const protos::GetPlayerProfileAnswer& profile) = 0;
  // Returns the object through which a dead player watches, also without spawning it.
  virtual SceneObject* SpawnPlayerSpectator() { return nullptr; }

  // In the lobby
  virtual void SpawnRedZone(Tick) {}
  virtual void MoveRedZoneStart(Tick) {}
  // Returns a bot that does nothing until WakeBot, or null if this match has no bots.
  virtual SceneObject* SpawnBot(const BotWish&) { return nullptr; }

  // At the start of the match
  virtual void EndLobby() {}
  virtual void SpawnDroppables() {}
  virtual std::vector<SceneObject*> SpawnGuards(int32_t /*averagePlayerTrophies*/) { return {}; }
  virtual void WakeBot(SceneObject&) {}
};

}  // namespace Skelder
