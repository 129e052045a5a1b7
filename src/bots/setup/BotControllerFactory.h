#pragma once

#include <cstdint>

namespace Skelder {

class GameConfig;
class SceneObject;

// Gives bots and guards their brains.
class BotControllerFactory {
public:
  explicit BotControllerFactory(const GameConfig& config) : _config(config) {}
  // The bot's profile says which animal it is. The trophies are the average of the people in the match.
  void InjectBotController(SceneObject& bot, int32_t gameAverageTrophies) const;

private:
  const GameConfig& _config;
};

}  // namespace Skelder
