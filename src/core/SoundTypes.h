#pragma once

#include <cstdint>
#include <string>

#include "core/StoredDictionary.h"
#include "engine/Fields.h"
#include "engine/Names.h"

namespace Skelder {

// The occasions on which sounds are played. The tables of characters, skills and the game say which sound
// event belongs to each.
enum class SoundType : int16_t {
  None = 0,
  SkillPickup = 100,
  SkillAim = 101,
  SkillUse = 102,
  SkillActivate = 103,
  SkillSufferDamage = 104,
  SkillTimer = 105,
  SkillDestroyed = 106,
  SkillProjectileHit = 107,
  SkillProjectileMiss = 108,
  SkillBombBounce = 109,
  SkillBombWaterBounce = 110,
  SkillUseUnique = 111,
  SkillActivateUnique = 112,
  SkillBombWaterActivate = 113,
  SkillBombRollLoopPlay = 114,
  SkillBombRollLoopStop = 115,
  SkillBombRollStop = 116,
  SkillActivateWaterUnique = 117,
  CharacterPassiveSkill = 200,
  CharacterStartActiveSkill = 201,
  CharacterStopActiveSkill = 202,
  CharacterFootstepSlide = 301,
  CharacterFootstepSlideStop = 302,
  CharacterFootstep = 303,
  CharacterIceStartSlide = 304,
  CharacterIceStopSlide = 305,
  CharacterEnterBush = 306,
  CharacterExitBush = 307,
  CharacterEnterWater = 308,
  CharacterExitWater = 309,
  CharacterDeathPoof = 310,
  CharacterVORevived = 400,
  CharacterVOPickItem = 401,
  CharacterVOPickUnique = 402,
  CharacterVOKill = 403,
  CharacterVODeath = 404,
  CharacterVOCharSelect = 405,
  CharacterVOUseMedKit = 406,
  CharacterVOUseTrap = 407,
  CharacterVOUseBush = 408,
  CharacterVOUseShield = 409,
  CharacterVOUseBox = 410,
  CharacterVOHitHard = 411,
  CharacterVOLionScared = 412,
  CharacterVOVictoryPose = 413,
  CharacterVOEmoteLaugh = 414,
  CharacterVOEmoteFlag = 415,
  CharacterVOEmoteAngry = 416,
  CharacterVOSpecial = 417,
  CharacterVOHitMedium = 418,
  CharacterVOHitLight = 419,
  CharacterVODizzy = 420,
  CharacterVOCharSelectStop = 421,
  CharacterVOCharConfirm = 422,
  CharacterVOTaunt = 423,
  CharacterVOSpecialStop = 424,
  CharacterVOUseWeapon = 425,
  CharacterVOPassive = 426,
  GameplayDropCollectStart = 1000,
  GameplayGuardWhistle = 1001,
  PlayerEnterRedZone = 1100,
  PlayerExitRedZone = 1101,
  AmbientMatchmakingStart = 1500,
  AmbientMatchmakingStop = 1501,
  AmbientOpenChestStart = 1502,
  AmbientOpenChestStop = 1503,
  ButtonCommon = 2000,
  ButtonChangeSelectChar = 2001,
  ButtonStartBattle = 2002,
  ButtonHelp = 2003,
  ButtonBack = 2004,
  ButtonStore = 2005,
  ButtonSelectChar = 2006,
  ButtonSpectate = 2007,
  ButtonOk = 2008,
  ButtonClose = 2009,
  ButtonChestFirstCracking = 2010,
  ButtonChestOpening = 2011,
  ButtonChestSecondCracking = 2012,
  ButtonChestThirdCracking = 2013,
  OpenChestPrizeReveal = 2020,
  LevelUpgradeGain = 2021,
  LevelUpgradeGainStop = 2022,
  MusicMetagameStart = 2100,
  MusicMetagameStop = 2101,
  MusicGameplayStart = 2102,
  MusicGameplayStop = 2103,
};
constexpr auto EnumTable(SoundType) {
  return EnumNames<SoundType>({
      {"None", SoundType::None},
      {"SkillPickup", SoundType::SkillPickup},
      {"SkillAim", SoundType::SkillAim},
      {"SkillUse", SoundType::SkillUse},
      {"SkillActivate", SoundType::SkillActivate},
      {"SkillSufferDamage", SoundType::SkillSufferDamage},
      {"SkillTimer", SoundType::SkillTimer},
      {"SkillDestroyed", SoundType::SkillDestroyed},
      {"SkillProjectileHit", SoundType::SkillProjectileHit},
      {"SkillProjectileMiss", SoundType::SkillProjectileMiss},
      {"SkillBombBounce", SoundType::SkillBombBounce},
      {"SkillBombWaterBounce", SoundType::SkillBombWaterBounce},
      {"SkillUseUnique", SoundType::SkillUseUnique},
      {"SkillActivateUnique", SoundType::SkillActivateUnique},
      {"SkillBombWaterActivate", SoundType::SkillBombWaterActivate},
      {"SkillBombRollLoopPlay", SoundType::SkillBombRollLoopPlay},
      {"SkillBombRollLoopStop", SoundType::SkillBombRollLoopStop},
      {"SkillBombRollStop", SoundType::SkillBombRollStop},
      {"SkillActivateWaterUnique", SoundType::SkillActivateWaterUnique},
      {"CharacterPassiveSkill", SoundType::CharacterPassiveSkill},
      {"CharacterStartActiveSkill", SoundType::CharacterStartActiveSkill},
      {"CharacterStopActiveSkill", SoundType::CharacterStopActiveSkill},
      {"CharacterFootstepSlide", SoundType::CharacterFootstepSlide},
      {"CharacterFootstepSlideStop", SoundType::CharacterFootstepSlideStop},
      {"CharacterFootstep", SoundType::CharacterFootstep},
      {"CharacterIceStartSlide", SoundType::CharacterIceStartSlide},
      {"CharacterIceStopSlide", SoundType::CharacterIceStopSlide},
      {"CharacterEnterBush", SoundType::CharacterEnterBush},
      {"CharacterExitBush", SoundType::CharacterExitBush},
      {"CharacterEnterWater", SoundType::CharacterEnterWater},
      {"CharacterExitWater", SoundType::CharacterExitWater},
      {"CharacterDeathPoof", SoundType::CharacterDeathPoof},
      {"CharacterVORevived", SoundType::CharacterVORevived},
      {"CharacterVOPickItem", SoundType::CharacterVOPickItem},
      {"CharacterVOPickUnique", SoundType::CharacterVOPickUnique},
      {"CharacterVOKill", SoundType::CharacterVOKill},
      {"CharacterVODeath", SoundType::CharacterVODeath},
      {"CharacterVOCharSelect", SoundType::CharacterVOCharSelect},
      {"CharacterVOUseMedKit", SoundType::CharacterVOUseMedKit},
      {"CharacterVOUseTrap", SoundType::CharacterVOUseTrap},
      {"CharacterVOUseBush", SoundType::CharacterVOUseBush},
      {"CharacterVOUseShield", SoundType::CharacterVOUseShield},
      {"CharacterVOUseBox", SoundType::CharacterVOUseBox},
      {"CharacterVOHitHard", SoundType::CharacterVOHitHard},
      {"CharacterVOLionScared", SoundType::CharacterVOLionScared},
      {"CharacterVOVictoryPose", SoundType::CharacterVOVictoryPose},
      {"CharacterVOEmoteLaugh", SoundType::CharacterVOEmoteLaugh},
      {"CharacterVOEmoteFlag", SoundType::CharacterVOEmoteFlag},
      {"CharacterVOEmoteAngry", SoundType::CharacterVOEmoteAngry},
      {"CharacterVOSpecial", SoundType::CharacterVOSpecial},
      {"CharacterVOHitMedium", SoundType::CharacterVOHitMedium},
      {"CharacterVOHitLight", SoundType::CharacterVOHitLight},
      {"CharacterVODizzy", SoundType::CharacterVODizzy},
      {"CharacterVOCharSelectStop", SoundType::CharacterVOCharSelectStop},
      {"CharacterVOCharConfirm", SoundType::CharacterVOCharConfirm},
      {"CharacterVOTaunt", SoundType::CharacterVOTaunt},
      {"CharacterVOSpecialStop", SoundType::CharacterVOSpecialStop},
      {"CharacterVOUseWeapon", SoundType::CharacterVOUseWeapon},
      {"CharacterVOPassive", SoundType::CharacterVOPassive},
      {"GameplayDropCollectStart", SoundType::GameplayDropCollectStart},
      {"GameplayGuardWhistle", SoundType::GameplayGuardWhistle},
      {"PlayerEnterRedZone", SoundType::PlayerEnterRedZone},
      {"PlayerExitRedZone", SoundType::PlayerExitRedZone},
      {"AmbientMatchmakingStart", SoundType::AmbientMatchmakingStart},
      {"AmbientMatchmakingStop", SoundType::AmbientMatchmakingStop},
      {"AmbientOpenChestStart", SoundType::AmbientOpenChestStart},
      {"AmbientOpenChestStop", SoundType::AmbientOpenChestStop},
      {"ButtonCommon", SoundType::ButtonCommon},
      {"ButtonChangeSelectChar", SoundType::ButtonChangeSelectChar},
      {"ButtonStartBattle", SoundType::ButtonStartBattle},
      {"ButtonHelp", SoundType::ButtonHelp},
      {"ButtonBack", SoundType::ButtonBack},
      {"ButtonStore", SoundType::ButtonStore},
      {"ButtonSelectChar", SoundType::ButtonSelectChar},
      {"ButtonSpectate", SoundType::ButtonSpectate},
      {"ButtonOk", SoundType::ButtonOk},
      {"ButtonClose", SoundType::ButtonClose},
      {"ButtonChestFirstCracking", SoundType::ButtonChestFirstCracking},
      {"ButtonChestOpening", SoundType::ButtonChestOpening},
      {"ButtonChestSecondCracking", SoundType::ButtonChestSecondCracking},
      {"ButtonChestThirdCracking", SoundType::ButtonChestThirdCracking},
      {"OpenChestPrizeReveal", SoundType::OpenChestPrizeReveal},
      {"LevelUpgradeGain", SoundType::LevelUpgradeGain},
      {"LevelUpgradeGainStop", SoundType::LevelUpgradeGainStop},
      {"MusicMetagameStart", SoundType::MusicMetagameStart},
      {"MusicMetagameStop", SoundType::MusicMetagameStop},
      {"MusicGameplayStart", SoundType::MusicGameplayStart},
      {"MusicGameplayStop", SoundType::MusicGameplayStop},
  });
}

// The name of an event of the sound engine. An empty name plays nothing.
struct SoundEvent {
  SoundName Name;
  bool IsValid() const { return !Name.empty(); }
  bool operator==(const SoundEvent&) const = default;
  void ReadFrom(const JsonValue& json) { Name.ReadFrom(json); }
};

class SoundEventDictionary : public StoredDictionary<SoundType, SoundEvent> {
public:
  using StoredDictionary::StoredDictionary;
  // Names the missing events of these types after the type and `whose`, as in "SkillUse_Bow".
  void NameMissing(SoundType first, SoundType last, const std::string& whose) {
    for (const auto& [name, type] : EnumTable(SoundType{}))
      if (type >= first && type <= last && !Find(type)) (*this)[type].Name = std::string(name) + "_" + whose;
  }
  // Returns the empty event if there is none of this type.
  SoundEvent GetSoundEvent(SoundType type) const {
    const SoundEvent* found = Find(type);
    return found ? *found : SoundEvent{};
  }
};

}  // namespace Skelder
