#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Math.h"

namespace Skelder {

class GameConfig;
class GameObjectFactory;
class KangarooChildBotController;
class LandingController;
class SceneObject;
class World;
struct BotWish;

// Creates the bots and guards of a match and spawns them on the network.
namespace BotSpawner {

// Creates a bot for the lobby. Until it is woken, it only chooses where to land.
SceneObject& SpawnBot(World& world, const GameConfig& config, const BotWish& wish, Vec3 place,
                      LandingController* landing);
// Called when the match starts: the bot begins to play.
void WakeBot(SceneObject& bot);
struct Npc {
  std::string Name, Character;  // key of the character
};
// Creates an enemy for the lesson. It is awake at once and has a team of its own.
SceneObject& SpawnNpc(World& world, const GameConfig& config, const Npc& npc, Vec3 place);
// Creates the guards for all landing points of the arena. Each has a team of its own.
std::vector<SceneObject*> SpawnGuards(World& world, GameObjectFactory& objects, const char* landingPoints,
                                      int32_t averagePlayerTrophies);

// Creates a kangaroo's child beside its mother, in her team.
KangarooChildBotController& SpawnKangarooChild(SceneObject& mother);

}  // namespace BotSpawner
}  // namespace Skelder
