#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/CharactersConfigObject.h"
#include "skills/SkillsConfigObject.h"

// How bots play, and which bots a match gets.
namespace Skelder {

// How well one bot plays. Angles are in degrees, distances in units, cooldowns in seconds.
struct BotProfileConfig {
  float AttackBotAngleError = 5;                // largest aim error, degrees, against a bot
  float AttackBotMinAngleError = 0;             // smallest aim error, degrees, against a bot
  float MaxAttackBotTargetProb = 1;             // attack probability against a bot at distance 0
  float MaxAttackBotDistance = 60;              // distance at which that probability reaches 0
  float AttackBotTargetProbExponent = 0.3f;     // shape of its fall-off with distance
  float AttackBotCooldownInSec = 2;             // base period of the attack-a-bot branch
  int32_t AttackBotPastTick = 40;               // ticks into the past at which a bot target is aimed at
  float AttackPlayerAngleErrorMultiplier = 2;   // aim error factor against a human at zero health
  float AttackPlayerAngleError = 20;            // largest aim error, degrees, against a human
  float AttackPlayerMinAngleError = 3;          // smallest aim error, degrees, against a human
  float MaxAttackPlayerTargetProb = 1;          // attack probability against a human at distance 0
  float MaxAttackPlayerDistance = 35;           // distance at which it reaches 0
  float AttackPlayerTargetProbExponent = 1.5f;  // shape of its fall-off
  float AttackPlayerCooldownInSec = 3;          // base period of the attack-a-human branch
  int32_t AttackPlayerPastTick =
      50;  // ticks into the past at which a human target (and any target of a charged aim) is aimed at
  int32_t DistancePointsThreshold = 7;      // distance at which a nearby player's pull changes sign
  int32_t TargetMinPoints = -5;             // lower clamp of a player's points
  int32_t TargetMaxPoints = 5;              // upper clamp of a player's points
  int32_t DetectBombPoints = -4;            // points of each nearby projectile
  int32_t HealthPoints = 4;                 // weight of the health difference
  float PositionScoreGuardMultiplier = 1;   // target score factor for a guard
  float PositionScorePlayerMultiplier = 1;  // target score factor for anyone else
  bool DisableWalk = false;                 // when true the bot never wanders or walks
  float SelectTargetInGrassProb = 0.7f;     // chance that a candidate in grass is considered
  float ScanPlayerRange = 20;               // target scan radius
  float ScanTargetCooldown = 3;             // base period of target scans, seconds
  float ReactionTimeAfterSetTarget = 0.7f;  // seconds after a target change before attacks start
  float SelectPotionProb = 0.7f;            // chance that an item scan looks for potions
  float SelectWeaponProb = 0.7f;            // chance that an item scan looks for weapons
  float DroppableCheckPlayerRange = 12;     // an item with another player this close is ignored
  float ScanDropRange = 16;                 // item scan radius
  int32_t LowHealthThreshold = 500;         // health below which the heal branch runs
  float DoHealProb = 0.05f;                 // chance per tree pass of drinking a potion when low
  float CheckInsideDamageArea = 0.6f;       // chance per check of looking for damage areas underfoot
  float UseConsumableCooldown = 3;          // base period of consumable checks, seconds
  float SpecialProb = 0.04f;                // chance per tree pass of using the special when it makes sense
  float StickerChance = 0.0002f;            // chance per fixed step of sending a sticker
  float HelpTeamCheckPlayerRange = 12;      // radius around a downed team-mate checked for enemies
  float FollowTeamFactor = 0.5f;            // weight of the team's centre when wandering

  static constexpr auto Fields = FieldList(
      Field("AttackBotAngleError", &BotProfileConfig::AttackBotAngleError),
      Field("AttackBotMinAngleError", &BotProfileConfig::AttackBotMinAngleError),
      Field("MaxAttackBotTargetProb", &BotProfileConfig::MaxAttackBotTargetProb),
      Field("MaxAttackBotDistance", &BotProfileConfig::MaxAttackBotDistance),
      Field("AttackBotTargetProbExponent", &BotProfileConfig::AttackBotTargetProbExponent),
      Field("AttackBotCooldownInSec", &BotProfileConfig::AttackBotCooldownInSec),
      Field("AttackBotPastTick", &BotProfileConfig::AttackBotPastTick),
      Field("AttackPlayerAngleErrorMultiplier", &BotProfileConfig::AttackPlayerAngleErrorMultiplier),
      Field("AttackPlayerAngleError", &BotProfileConfig::AttackPlayerAngleError),
      Field("AttackPlayerMinAngleError", &BotProfileConfig::AttackPlayerMinAngleError),
      Field("MaxAttackPlayerTargetProb", &BotProfileConfig::MaxAttackPlayerTargetProb),
      Field("MaxAttackPlayerDistance", &BotProfileConfig::MaxAttackPlayerDistance),
      Field("AttackPlayerTargetProbExponent", &BotProfileConfig::AttackPlayerTargetProbExponent),
      Field("AttackPlayerCooldownInSec", &BotProfileConfig::AttackPlayerCooldownInSec),
      Field("AttackPlayerPastTick", &BotProfileConfig::AttackPlayerPastTick),
      Field("DistancePointsThreshold", &BotProfileConfig::DistancePointsThreshold),
      Field("TargetMinPoints", &BotProfileConfig::TargetMinPoints),
      Field("TargetMaxPoints", &BotProfileConfig::TargetMaxPoints),
      Field("DetectBombPoints", &BotProfileConfig::DetectBombPoints),
      Field("HealthPoints", &BotProfileConfig::HealthPoints),
      Field("PositionScoreGuardMultiplier", &BotProfileConfig::PositionScoreGuardMultiplier),
      Field("PositionScorePlayerMultiplier", &BotProfileConfig::PositionScorePlayerMultiplier),
      Field("DisableWalk", &BotProfileConfig::DisableWalk),
      Field("SelectTargetInGrassProb", &BotProfileConfig::SelectTargetInGrassProb),
      Field("ScanPlayerRange", &BotProfileConfig::ScanPlayerRange),
      Field("ScanTargetCooldown", &BotProfileConfig::ScanTargetCooldown),
      Field("ReactionTimeAfterSetTarget", &BotProfileConfig::ReactionTimeAfterSetTarget),
      Field("SelectPotionProb", &BotProfileConfig::SelectPotionProb),
      Field("SelectWeaponProb", &BotProfileConfig::SelectWeaponProb),
      Field("DroppableCheckPlayerRange", &BotProfileConfig::DroppableCheckPlayerRange),
      Field("ScanDropRange", &BotProfileConfig::ScanDropRange),
      Field("LowHealthThreshold", &BotProfileConfig::LowHealthThreshold),
      Field("DoHealProb", &BotProfileConfig::DoHealProb),
      Field("CheckInsideDamageArea", &BotProfileConfig::CheckInsideDamageArea),
      Field("UseConsumableCooldown", &BotProfileConfig::UseConsumableCooldown),
      Field("SpecialProb", &BotProfileConfig::SpecialProb),
      Field("StickerChance", &BotProfileConfig::StickerChance),
      Field("HelpTeamCheckPlayerRange", &BotProfileConfig::HelpTeamCheckPlayerRange),
      Field("FollowTeamFactor", &BotProfileConfig::FollowTeamFactor));
};

struct BotProfileStruct {
  std::string CharacterId;
  BotProfileConfig Config;
  static constexpr auto Fields = FieldList(Field("CharacterId", &BotProfileStruct::CharacterId),
                                           Field("Config", &BotProfileStruct::Config));
};

// How well bots play; each level is a file in content/bot-profiles/. Values that differ for one character are
// given with it, and the others come from the default ones.
struct BotProfileObject {
  static constexpr std::string_view Folder = "bot-profiles";
  BotProfileConfig DefaultConfig;
  std::vector<BotProfileStruct> ConfigByCharacter;
  void ReadFrom(const JsonValue& json);
  const BotProfileConfig& GetBotProfile(std::string_view charId) const;
};

struct BotGroup {
  int32_t Prob = 0;  // how often this level is chosen, relative to the others
  Asset<BotProfileObject> Profile;
  static constexpr auto Fields =
      FieldList(Field("Prob", &BotGroup::Prob), Field("Profile", &BotGroup::Profile));
};

// The bots of matches whose players have at least `MinTrophies`.
struct BotRange {
  int32_t MinTrophies = 0, MaxTrophies = 0;
  std::vector<Skelder::BotGroup> BotGroup;
  static constexpr auto Fields =
      FieldList(Field("MinTrophies", &BotRange::MinTrophies), Field("MaxTrophies", &BotRange::MaxTrophies),
                Field("BotGroup", &BotRange::BotGroup));
};

// Bots play this character from `MinTrophies` on, and from `NormalTrophies` on as often as the other
// characters.
struct BotConfig {
  int32_t MinTrophies = 0, NormalTrophies = 0;
  CharacterEnum Character = CharacterEnum::None;
  static constexpr auto Fields = FieldList(Field("MinTrophies", &BotConfig::MinTrophies),
                                           Field("NormalTrophies", &BotConfig::NormalTrophies),
                                           Field("Character", &BotConfig::Character));
};

// The bots and guards of a game mode; each is a file in content/bots/.
struct BotConfigObject {
  static constexpr std::string_view Folder = "bots";
  std::vector<BotConfig> MatchmakingSelectorConfig;
  std::vector<BotRange> BotGroupRanges;
  RarityIntDictionary GuardRarityWeight;
  SkillCategoryIntDictionary GuardWeaponWeight;

  // Returns a random level of play for matches with these average trophies.
  const BotProfileObject& GetRandomProfile(int32_t avgTrophies, Random& random) const;
  // Returns the id of the character that the next bot will play.
  std::string RaffleCharacter(int32_t avgTrophies, const CharactersConfigObject& characters,
                              Random& random) const;
  SkillCategory GetRandomGuardWeaponCategory(Random& random) const;
  SkillRarity GetRandomGuardWeaponRarity(Random& random) const;

  static constexpr auto Fields =
      FieldList(Field("MatchmakingSelectorConfig", &BotConfigObject::MatchmakingSelectorConfig),
                Field("BotGroupRanges", &BotConfigObject::BotGroupRanges),
                Field("GuardRarityWeight", &BotConfigObject::GuardRarityWeight),
                Field("GuardWeaponWeight", &BotConfigObject::GuardWeaponWeight));
};

}  // namespace Skelder
