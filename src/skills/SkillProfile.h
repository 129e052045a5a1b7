#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/Tick.h"
#include "net/BaseProfile.h"
#include "net/NetworkData.h"
#include "skills/SkillTypes.h"

namespace Skelder {

// A weapon, special, consumable or potion that somebody has. All its numbers are in SkillData. Only the tick
// from which it can be used again is stored separately, because an attribute would keep just 16 bits of it.
class SkillProfile : public BaseProfile {
public:
  explicit SkillProfile(NetworkData skillData, Tick now = {});
  // Throws WireError. Must not be called with empty bytes, which mean that there is no skill.
  explicit SkillProfile(const ProfileDataStruct& data, Tick now);

  void Serialize(ByteWriter& writer) const override;
  void Deserialize(ByteReader& reader) override;

  // These have the values from the creation of the profile.
  SkillCategory Category() const { return _category; }
  SkillSubCategory SubCategory() const { return _subCategory; }
  SkillRarity Rarity() const { return _rarity; }
  bool IsCancellable() const { return _isCancellable; }
  bool IsJoystickEnabled() const { return _isJoystickEnabled; }
  int CompareRarity(const SkillProfile& other) const;

  // Cooldowns. A skill without a cooldown can always be used.
  bool CanUse(Tick now) const;
  // Despite its name, returns the tick from which the skill can be used again. Returns 0 if it has no
  // cooldown.
  Tick RemainingTimeFromLastUse() const;
  // `reduction` shortens the cooldown by so many 255ths.
  void Use(Tick now, uint8_t reduction);
  void ApplyCooldownReduction(uint8_t reduction);
  void SetTick(Tick tick);
  // Makes the remaining cooldown the skill's whole cooldown, so that the bar on the screen starts full.
  void SetCooldownBasedOnNextAvailableTick(Tick now);
  void ResetUse() { SetTick({}); }

  // The skill's numbers, used after `using enum NetworkDataType`: Get<Damage>(), Get<Range, float>().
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

// The key of the text for a weapon's rarity.
std::string_view LocalizationKeyForWeapon(SkillRarity rarity);

}  // namespace Skelder
