/*
 * Reads how well bots play and makes the weighted draws that fill a match with bots and guards. A
 * match's average trophies select a range of bot levels and also decide which characters are
 * candidates and how often each is drawn. The draws change nothing but the Random that the caller
 * passes in.
 */
#include "bots/BotConfigObject.h"

#include "core/CollectionExtensions.h"
#include "engine/Math.h"

namespace Skelder {

// The default values are read before the loop, wherever they stand in the JSON, because each
// character starts as a copy of them and then overwrites the values it gives itself.
void BotProfileObject::ReadFrom(const JsonValue& json) {
  if (auto values = json.Find("DefaultConfig")) ReadJson(*values, DefaultConfig);
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (key == "DefaultConfig") return;
    if (key != "ConfigByCharacter") JsonDetail::FailUnknownKey(json, key, "DefaultConfig, ConfigByCharacter");
    value.ForEachMember([&](const std::string& character, const JsonValue& own) {
      ConfigByCharacter.push_back({character, DefaultConfig});
      ReadJson(own, ConfigByCharacter.back().Config);
    });
  });
}

// Without an entry of its own, a character gets the default values. If an id is listed twice, the
// first entry counts.
const BotProfileConfig& BotProfileObject::GetBotProfile(std::string_view charId) const {
  auto own = std::ranges::find(ConfigByCharacter, charId, &BotProfileStruct::CharacterId);
  return own == ConfigByCharacter.end() ? DefaultConfig : own->Config;
}

namespace {
// The two lists run in parallel: a key and its weight must keep the same index.
template <class Key>
Key RandomKey(const StoredDictionary<Key, int32_t>& weightByKey, Random& random) {
  std::vector<Key> keys;
  std::vector<int32_t> weights;
  for (const auto& [key, weight] : weightByKey) {
    keys.push_back(key);
    weights.push_back(weight);
  }
  return CollectionExtensions::RandomWithWeight(random, keys, weights);
}
}  // namespace

SkillCategory BotConfigObject::GetRandomGuardWeaponCategory(Random& random) const {
  return RandomKey(GuardWeaponWeight, random);
}
SkillRarity BotConfigObject::GetRandomGuardWeaponRarity(Random& random) const {
  return RandomKey(GuardRarityWeight, random);
}

// The range with the highest MinTrophies that the average reaches is used; MaxTrophies plays no
// part here. With ranges from 0 and 500, an average of 700 takes the second.
const BotProfileObject& BotConfigObject::GetRandomProfile(int32_t avgTrophies, Random& random) const {
  const BotRange* range = nullptr;
  for (const BotRange& candidate : BotGroupRanges)
    if (candidate.MinTrophies <= avgTrophies && (!range || candidate.MinTrophies > range->MinTrophies))
      range = &candidate;
  if (!range)
    throw std::logic_error("no bots are set for matches of " + std::to_string(avgTrophies) + " trophies");
  int32_t total = 0;
  for (const BotGroup& group : range->BotGroup) total += group.Prob;
  int32_t drawn = random.Range(0, total);
  // With weights 3 and 1, a draw of 2 picks the first group, while a draw of 3 leaves 0 and picks
  // the second.
  for (const BotGroup& group : range->BotGroup) {
    if (drawn < group.Prob) return *group.Profile;
    drawn -= group.Prob;
  }
  throw std::logic_error("the bots for matches of " + std::to_string(avgTrophies) +
                         " trophies have no weights");
}

std::string BotConfigObject::RaffleCharacter(int32_t avgTrophies, const CharactersConfigObject& characters,
                                             Random& random) const {
  if (characters.CheatsEnabled) return characters.GetRandomCharacter(random).Key;
  std::vector<CharacterEnum> candidates;
  std::vector<int32_t> weights;
  for (const BotConfig& config : MatchmakingSelectorConfig) {
    if (config.MinTrophies > avgTrophies ||
        !characters.IsEnabled(CharacterExtension::ToCharacterId(config.Character)))
      continue;
    const auto above = static_cast<float>(avgTrophies - config.MinTrophies);
    // At least 1, so that equal limits don't divide by zero.
    const auto span = static_cast<float>(std::max(config.NormalTrophies - config.MinTrophies, 1));
    candidates.push_back(config.Character);
    // The weight rises from 10 at MinTrophies to 100 at NormalTrophies. With limits of 100 and
    // 300, an average of 200 gives 55.
    weights.push_back(RoundHalfEven(100 * Lerp(0.1f, 1, Clamp01(above / span))));
  }
  // If no character qualifies, one is drawn from the whole list, regardless of trophies or whether
  // it is enabled.
  if (candidates.empty())
    return CharacterExtension::ToCharacterId(
        CollectionExtensions::RandomOf(random, MatchmakingSelectorConfig).Character);
  return CharacterExtension::ToCharacterId(
      CollectionExtensions::RandomWithWeight(random, candidates, weights));
}

}  // namespace Skelder
