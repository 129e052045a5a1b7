// balance-table > docs/balance.md: writes a table with the game's most important numbers from the packaged
// content.
#include <cstdio>
#include <iostream>

#include "core/GameConfig.h"
#include "engine/CommandLine.h"

namespace Skelder {
namespace {

using enum NetworkDataType;

// The share of attacks that hit between experienced players. It is an estimate, and only useful to compare
// weapons.
struct StyleInfo {
  SkillCategory Style;
  const char* Name;
  float HitShare;
};
constexpr StyleInfo Styles[] = {
    {SkillCategory::Melee, "melee", 0.4f},      {SkillCategory::Bow, "throw", 0.5f},
    {SkillCategory::Bomb, "bomb", 0.3f},        {SkillCategory::BombRoll, "rolling bomb", 0.4f},
    {SkillCategory::Gun, "shotgun", 0.5f},      {SkillCategory::Spear, "sniper", 0.45f},
    {SkillCategory::MachineGun, "burst", 0.4f},
};
const StyleInfo& InfoOf(SkillCategory style) {
  for (const StyleInfo& info : Styles)
    if (info.Style == style) return info;
  throw std::logic_error("a weapon style without a row in the table of styles");
}

// A character's weapon with the values that it has in a match.
struct Weapon {
  Weapon(const BaseSkillBehaviour& behaviour, SkillRarity rarity) : Info(InfoOf(behaviour.Style())) {
    NetworkData data;
    behaviour.AddInfoNetworkData(rarity, data);
    Damage = data.Get<NetworkDataType::Damage>();
    // The weapon is ready one tick after its cooldown.
    Seconds = static_cast<float>(Ticks::TruncatedFromMilliseconds(data.Get<Cooldown>()).Count + 1) / 60;
    Reach = data.Get<Range, float>();
    if (int16_t between = data.Get<BulletPerMilli>())
      Shots = Ticks::RoundedFromMilliseconds(data.Get<Duration>()).Count /
              Ticks::RoundedFromMilliseconds(between).Count;
    if (behaviour.Style() == SkillCategory::BombRoll) Shots = 2;  // the bomb and its explosion both hit
  }
  float PerSecond() const { return static_cast<float>(Damage * Shots) / Seconds; }

  const StyleInfo& Info;
  int Damage = 0, Shots = 1;
  float Seconds = 0, Reach = 0;
};

// Returns a character's damage per second if it always uses all weapons as soon as they are ready.
float ExpectedPerSecond(const CharacterObject& character, SkillRarity rarity) {
  float sum = 0;
  for (const auto& behaviour : character.Weapons) {
    Weapon weapon(*behaviour, rarity);
    sum += weapon.PerSecond() * weapon.Info.HitShare;
  }
  return sum;
}

template <class... Values>
std::string Format(const char* format, Values... values) {
  char text[256];
  std::snprintf(text, sizeof text, format, values...);
  return text;
}

void PrintCharacters(const std::vector<const CharacterObject*>& characters) {
  std::cout << "## Characters\n\n"
               "Damage a second: all three weapons at Rare, as many attacks landing as players land. To "
               "fall: seconds "
               "against the average of the others.\n\n"
               "| | health | speed | in lakes | damage a second | to fall |\n|---|--:|--:|--:|--:|--:|\n";
  float sum = 0;
  for (const auto* character : characters) sum += ExpectedPerSecond(*character, SkillRarity::Rare);
  for (const auto* character : characters) {
    float own = ExpectedPerSecond(*character, SkillRarity::Rare);
    float others = (sum - own) / static_cast<float>(characters.size() - 1);
    std::cout << Format("| %s | %d | %.1f | %.1f | %.0f | %.1f s |\n", character->Key.c_str(),
                        character->MaxHealth, character->Speed, character->LakeSpeed, own,
                        static_cast<float>(character->MaxHealth) / others);
  }
}

void PrintDuels(const std::vector<const CharacterObject*>& characters) {
  std::cout
      << "\n## Who outlasts whom\n\nHow much of its health the one on the left has left when the other "
         "falls, in "
         "percent; nothing where it falls first. Weapons only: distance, specials and passives decide the "
         "rest.\n\n|";
  for (const auto* character : characters) std::cout << " | " << character->Key;
  std::cout << " |\n|---";
  for (size_t i = 0; i < characters.size(); i++) std::cout << "|--:";
  std::cout << "|\n";
  for (const auto* left : characters) {
    std::cout << "| " << left->Key;
    for (const auto* top : characters) {
      float time = static_cast<float>(top->MaxHealth) / ExpectedPerSecond(*left, SkillRarity::Rare);
      float rest =
          1 - time * ExpectedPerSecond(*top, SkillRarity::Rare) / static_cast<float>(left->MaxHealth);
      std::cout << " | " << (rest > 0.005f ? Format("%.0f", rest * 100) : "");
    }
    std::cout << " |\n";
  }
}

void PrintWeapons(const std::vector<const CharacterObject*>& characters) {
  std::cout
      << "\n## Weapons\n\nDamage of one attack by rarity; bursts as shots times damage, rolling bombs as hit "
         "and blast. A second: at Rare, "
         "if "
         "everything hit.\n\n"
         "| | takes | uses it as | range | every | Uncommon | Rare | Epic | Legendary | Unique | a second |\n"
         "|---|---|---|--:|--:|--:|--:|--:|--:|--:|--:|\n";
  for (const auto* character : characters) {
    for (const auto& behaviour : character->Weapons) {
      Weapon rare(*behaviour, SkillRarity::Rare);
      std::cout << Format("| %s | %s | %s | %.1f | %.1f s", character->Key.c_str(),
                          std::string(NameOf(behaviour->Category())).c_str(), rare.Info.Name, rare.Reach,
                          rare.Seconds);
      for (auto rarity : {SkillRarity::Uncommon, SkillRarity::Rare, SkillRarity::Epic, SkillRarity::Legendary,
                          SkillRarity::Unique}) {
        Weapon weapon(*behaviour, rarity);
        std::cout << (weapon.Shots > 1 ? Format(" | %d x %d", weapon.Shots, weapon.Damage)
                                       : Format(" | %d", weapon.Damage));
      }
      std::cout << Format(" | %.0f |\n", rare.PerSecond());
    }
  }
}

void PrintSpecials(const GameConfig& config, const std::vector<const CharacterObject*>& characters) {
  std::cout << "\n## Specials\n\n| | special | what the screens show |\n|---|---|---|\n";
  for (const auto* character : characters) {
    const SkillObject& special =
        config.SkillsConfig.GetSkillObject(SkillCategory::Special, character->Special);
    std::cout << "| " << character->Key << " | " << special.Name << " |";
    const char* separator = " ";
    for (NetworkDataType type : special.DisplayableActiveAttributes) {
      SkillAttributeMetadata metadata = config.SkillsConfig.GetSkillAttributeMetadata(type);
      std::cout << separator << metadata.LocalizationKey << " "
                << SkillAttributeMetadataExtension::Value(
                       metadata, special.GetNetworkDataValue(type, SkillRarity::None))
                << SkillAttributeUnitExtension::UnitToString(metadata.Unit).first;
      separator = ", ";
    }
    std::cout << " |\n";
  }
}

void PrintRulesets(const GameConfig& config) {
  std::cout << "\n## Rule sets\n\nThe zone hurts by the second at its start and at its end.\n\n"
               "| | players | first closes at | small at | gone at | hurts |\n|---|--:|--:|--:|--:|--:|\n";
  for (const RulesetData& rules : config.RulesetsData.Rulesets) {
    const RedZoneData& zone = *rules.RedZoneData;
    float hits = 60 / static_cast<float>(zone.TicksToGiveDamage().Count + 1);
    std::cout << Format("| %s | %d x %d | %.0f s | %.0f s | %.0f s | %.0f to %.0f |\n",
                        std::string(NameOf(rules.GameMode)).c_str(), rules.ServerConfigData.NumTeams,
                        rules.ServerConfigData.PlayersPerTeam, zone.Phase1DurationSeconds,
                        zone.Phase2DurationSeconds, zone.TotalDurationSeconds,
                        static_cast<float>(zone.StartDamage) * hits,
                        static_cast<float>(zone.EndDamage) * hits);
  }
}

void Run(CommandLine& options) {
  options.End();
  AssetBundleWrapper bundle(AssetBundleLibrary::OpenLocalBundle());
  GameConfig config(bundle);
  config.CharactersConfig.CheatsEnabled = true;
  auto characters = config.CharactersConfig.CharacterObjects();
  std::cout
      << "# Balance\n\nMade from `content/` by `cmake --build --preset release --target balance`; change the "
         "numbers there.\n\n";
  PrintCharacters(characters);
  PrintDuels(characters);
  PrintWeapons(characters);
  PrintSpecials(config, characters);
  PrintRulesets(config);
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  return Skelder::RunProgram(count, arguments, "balance-table: prints docs/balance.md\n", Skelder::Run);
}
