#pragma once

#include <cstdint>

namespace Skelder {

class GameConfig;
class SceneObject;

// Adds the right brain to bots and guards.
class BotControllerFactory {
public:
  explicit BotControllerFactory(const GameConfig& config) : _config(config) {}
  // The character in the bot's profile decides which brain it gets. `gameAverageTrophies` is the average of
  // the people in the match.
  void InjectBotController(SceneObject& bot, int32_t gameAverageTrophies) const;

private:
  const GameConfig& _config;
};

}  // namespace Skelder
