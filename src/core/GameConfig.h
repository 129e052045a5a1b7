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

// All settings for a match, read once at the start. Each member comes from the file with its name in
// content/config/. If a file is missing, its member stays empty; only a missing skills file is an error.
class GameConfig {
public:
  // Throws ContentError. The bundle must outlive this object.
  explicit GameConfig(IAssetBundleWrapper& bundle);
  GameConfig(const GameConfig&) = delete;

  CharactersConfigObject CharactersConfig;
  GameSkillsConfig SkillsConfig;
  StickersConfigObject StickersConfig;
  ColorsConfigObject ColorsConfig;
  Skelder::RulesetsData RulesetsData;
  Skelder::TeamData TeamData;
  // The tutorial reads these two itself.
  std::optional<JsonDocument> OnboardingTutorialSteps, TutorialContextualTips;
  Skelder::ItemWeaponPropertyData ItemWeaponPropertyData;

  // The present rules. Throws std::logic_error if there are none.
  const RulesetData& ActualRuleset() const;
  uint32_t RoomSize() const { return static_cast<uint32_t>(ActualRuleset().ServerConfigData.PlayersPerTeam); }

  // Returns null if none fits.
  const RulesetData* GetRuleset(const std::function<bool(const RulesetData&)>& fits) const;
  // If no ruleset fits, there are no present rules afterwards.
  void SetDefaultRuleset();
  void SetOnboardingRuleset() { SetGameModeRuleSet(GameMode::Onboarding); }
  void SetGameModeRuleSet(GameMode mode);

private:
  const RulesetData* _actualRuleset = nullptr;
};

}  // namespace Skelder
