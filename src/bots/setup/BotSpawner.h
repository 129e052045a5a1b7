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

// Makes the bots and guards of a match and gives them to the network.
namespace BotSpawner {

// One for the lobby, which looks for a place to land until it is woken.
SceneObject& SpawnBot(World& world, const GameConfig& config, const BotWish& wish, Vec3 place,
                      LandingController* landing);
// The match begins for it.
void WakeBot(SceneObject& bot);
struct Npc {
  std::string Name, Character;  // its key
};
// An enemy of the first lesson: awake at once, and a team of its own.
SceneObject& SpawnNpc(World& world, const GameConfig& config, const Npc& npc, Vec3 place);
// All that the arena's landing points want, each a team of its own.
std::vector<SceneObject*> SpawnGuards(World& world, GameObjectFactory& objects, const char* landingPoints,
                                      int32_t averagePlayerTrophies);

// A kangaroo's child, beside its mother and on her team.
KangarooChildBotController& SpawnKangarooChild(SceneObject& mother);

}  // namespace BotSpawner
}  // namespace Skelder
