#include "bots/setup/BotControllerFactory.h"

#include "bots/brains/SpeciesBots.h"
#include "characters/PlayerController.h"
#include "core/GameConfig.h"
#include "engine/World.h"

namespace Skelder {

namespace {

template <class Brain>
PlayerBotController& Add(SceneObject& bot) {
  return bot.Add<Brain>();
}

struct BrainRow {
  std::string_view CharacterId;
  PlayerBotController& (*Add)(SceneObject& bot);
};
// Bots of any other character play without using its special.
constexpr BrainRow Brains[] = {
    {"cat", Add<FoxBotController>},
    {"shark", Add<SharkBotController>},
    {"gorilla", Add<GorillaBotController>},
    {"turtle", Add<TurtleBotController>},
    {"chameleon", Add<ChameleonBotController>},
    {"penguin", Add<PenguinBotController>},
    {"panda", Add<PandaBotController>},
    {"giraffe", Add<GiraffeBotController>},
    {"lion", Add<LionBotController>},
    {"salamander", Add<SalamanderBotController>},
    {"kangaroo", Add<KangarooBotController>},
    {"guard", Add<GuardBotController>},
    {"guardfemale", Add<GuardBotController>},
};

}  // namespace

void BotControllerFactory::InjectBotController(SceneObject& bot, int32_t gameAverageTrophies) const {
  Random& random = bot.GetWorld().Simulation;
  const BotConfigObject& bots = *_config.ActualRuleset().BotsConfigObject;
  const std::string& character = bot.Get<PlayerController>()->PlayerProfile().CharacterKey;
  auto row = std::ranges::find(Brains, character, &BrainRow::CharacterId);
  PlayerBotController& brain = row == std::end(Brains) ? bot.Add<PlayerBotController>() : row->Add(bot);
  if (auto* guard = dynamic_cast<GuardBotController*>(&brain)) {
    const SkillCategory category = bots.GetRandomGuardWeaponCategory(random);
    guard->SetupWeapon(_config.SkillsConfig, category, bots.GetRandomGuardWeaponRarity(random));
  }
  brain.Setup(bots.GetRandomProfile(gameAverageTrophies, random).GetBotProfile(character));
}

}  // namespace Skelder
