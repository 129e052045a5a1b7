#include "core/GameConfig.h"

#include <stdexcept>

namespace Skelder {

namespace {
template <class T>
T Load(IAssetBundleWrapper& bundle, const std::string& name) {
  auto document = bundle.LoadAsset(name);
  return document ? ReadJson<T>(document->Root()) : T{};
}
}  // namespace

GameConfig::GameConfig(IAssetBundleWrapper& bundle)
    : CharactersConfig(Load<CharactersConfigObject>(bundle, "CharactersConfigData")),
      SkillsConfig(Asset<SkillsConfigObject>::Of(bundle.Content(), "SkillsConfigData")),
      StickersConfig(Load<StickersConfigObject>(bundle, "StickersConfigData")),
      ColorsConfig(Load<ColorsConfigObject>(bundle, "ColorsConfigData")),
      RulesetsData(Load<Skelder::RulesetsData>(bundle, "RulesetsData")),
      TeamData(Load<Skelder::TeamData>(bundle, "TeamData")),
      OnboardingTutorialSteps(bundle.LoadAsset("OnboardingTutorialSteps")),
      TutorialContextualTips(bundle.LoadAsset("TutorialContextualTips")),
      ItemWeaponPropertyData(Load<Skelder::ItemWeaponPropertyData>(bundle, "ItemWeaponPropertyData")) {
  SetDefaultRuleset();
}

const RulesetData& GameConfig::ActualRuleset() const {
  if (!_actualRuleset) throw std::logic_error("no ruleset is in force");
  return *_actualRuleset;
}

const RulesetData* GameConfig::GetRuleset(const std::function<bool(const RulesetData&)>& fits) const {
  for (const RulesetData& ruleset : RulesetsData.Rulesets)
    if (fits(ruleset)) return &ruleset;
  return nullptr;
}

void GameConfig::SetDefaultRuleset() {
  _actualRuleset = GetRuleset([](const RulesetData& ruleset) { return ruleset.DefaultRuleset; });
}

void GameConfig::SetGameModeRuleSet(GameMode mode) {
  _actualRuleset = GetRuleset([&](const RulesetData& ruleset) { return ruleset.GameMode == mode; });
}

}  // namespace Skelder
