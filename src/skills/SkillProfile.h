#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/Tick.h"
#include "net/BaseProfile.h"
#include "net/NetworkData.h"
#include "skills/SkillTypes.h"

namespace Skelder {

// One skill that somebody holds: a weapon, a special, a consumable or a potion. All its numbers are in
// SkillData; only the tick from which it may be used again is kept apart, since an attribute would hold 16
// bits of it.
class SkillProfile : public BaseProfile {
public:
  explicit SkillProfile(NetworkData skillData, Tick now = {});
  // Throws WireError. Empty bytes stand for no skill: no profile is made of them.
  explicit SkillProfile(const ProfileDataStruct& data, Tick now);

  void Serialize(ByteWriter& writer) const override;
  void Deserialize(ByteReader& reader) override;

  // As they were when the profile was made.
  SkillCategory Category() const { return _category; }
  SkillSubCategory SubCategory() const { return _subCategory; }
  SkillRarity Rarity() const { return _rarity; }
  bool IsCancellable() const { return _isCancellable; }
  bool IsJoystickEnabled() const { return _isJoystickEnabled; }
  int CompareRarity(const SkillProfile& other) const;

  // Cooldowns. A skill without a cooldown can always be used.
  bool CanUse(Tick now) const;
  // The tick from which it may be used again, not a duration; 0 without a cooldown.
  Tick RemainingTimeFromLastUse() const;
  // `reduction` is a fraction of 255: 255 takes the whole cooldown away.
  void Use(Tick now, uint8_t reduction);
  void ApplyCooldownReduction(uint8_t reduction);
  void SetTick(Tick tick);
  // Makes what is left of the cooldown the whole of it, for a bar that starts full.
  void SetCooldownBasedOnNextAvailableTick(Tick now);
  void ResetUse() { SetTick({}); }

  // Its numbers, with `using enum NetworkDataType`: Get<Damage>(), Get<Range, float>().
  template <NetworkDataType Key, class... Named>
  auto Get() const {
    return SkillData.Get<Key, Named...>();
  }
  template <NetworkDataType Key, class... Named>
  bool Has() const {
    return SkillData.Has<Key, Named...>();
  }
  NetworkData SkillData;

private:
  void Init(Tick now);
  bool HasCooldown() const { return _nextAvailable && Has<NetworkDataType::Cooldown>(); }
  float CooldownTicks() const;

  SkillCategory _category = SkillCategory::None;
  SkillSubCategory _subCategory = SkillSubCategory::None;
  SkillRarity _rarity = SkillRarity::None;
  bool _isCancellable = false, _isJoystickEnabled = false;
  std::optional<Deadline> _nextAvailable;
};

// The key of the text that names a weapon's rarity.
std::string_view LocalizationKeyForWeapon(SkillRarity rarity);

}  // namespace Skelder
