#pragma once

#include <cstdint>
#include <vector>

#include "bots/BotConfigObject.h"
#include "engine/Asset.h"
#include "match/MatchTypes.h"
#include "match/RedZoneData.h"
#include "skills/drops/SkillsInitialDropsConfig.h"

namespace Skelder {

struct ServerConfigData {
  int32_t NumTeams = 20, PlayersPerTeam = 1;
  int32_t MaxPlayers() const { return NumTeams * PlayersPerTeam; }
  static constexpr auto Fields = FieldList(Field("NumTeams", &ServerConfigData::NumTeams),
                                           Field("PlayersPerTeam", &ServerConfigData::PlayersPerTeam));
};

// The rules of a game mode. What several modes have in common is in separate files.
struct RulesetData {
  Skelder::GameMode GameMode = Skelder::GameMode::Solo;
  Skelder::ServerConfigData ServerConfigData;
  Asset<Skelder::RedZoneData> RedZoneData;
  Asset<BotConfigObject> BotsConfigObject;
  Asset<SkillsInitialDropsConfig> InitialDropsConfig;
  bool DefaultRuleset = false;
  static constexpr auto Fields = FieldList(Field("GameMode", &RulesetData::GameMode),
                                           Field("ServerConfigData", &RulesetData::ServerConfigData),
                                           Field("RedZoneData", &RulesetData::RedZoneData),
                                           Field("BotsConfigObject", &RulesetData::BotsConfigObject),
                                           Field("InitialDropsConfig", &RulesetData::InitialDropsConfig),
                                           Field("DefaultRuleset", &RulesetData::DefaultRuleset));
};

struct RulesetsData {
  std::vector<RulesetData> Rulesets;
  static constexpr auto Fields = FieldList(Field("Rulesets", &RulesetsData::Rulesets));
};

}  // namespace Skelder
