#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "core/AppearanceConfig.h"
#include "core/AssetBundleLibrary.h"
#include "core/CharactersConfigObject.h"
#include "core/GameSkillsConfig.h"
#include "core/RulesetData.h"
#include "match/TeamData.h"
#include "skills/items/ItemWeaponPropertyData.h"

namespace Skelder {

// All that designers set for a match, read once at start-up. Each member is the file of that name in
// content/config/; a file that is missing leaves its member empty, except the skills, without which nothing
// can be played.
class GameConfig {
public:
  // Throws ContentError. The bundle outlives the configuration.
  explicit GameConfig(IAssetBundleWrapper& bundle);
  GameConfig(const GameConfig&) = delete;

  CharactersConfigObject CharactersConfig;
  GameSkillsConfig SkillsConfig;
  StickersConfigObject StickersConfig;
  ColorsConfigObject ColorsConfig;
  Skelder::RulesetsData RulesetsData;
  Skelder::TeamData TeamData;
  // Steps and tips belong to the tutorial, which reads them.
  std::optional<JsonDocument> OnboardingTutorialSteps, TutorialContextualTips;
  Skelder::ItemWeaponPropertyData ItemWeaponPropertyData;

  // The rules in force; throws std::logic_error when there are none.
  const RulesetData& ActualRuleset() const;
  uint32_t RoomSize() const { return static_cast<uint32_t>(ActualRuleset().ServerConfigData.PlayersPerTeam); }

  // Null for none.
  const RulesetData* GetRuleset(const std::function<bool(const RulesetData&)>& fits) const;
  // When no ruleset fits, none is in force afterwards.
  void SetDefaultRuleset();
  void SetOnboardingRuleset() { SetGameModeRuleSet(GameMode::Onboarding); }
  void SetGameModeRuleSet(GameMode mode);

private:
  const RulesetData* _actualRuleset = nullptr;
};

}  // namespace Skelder
