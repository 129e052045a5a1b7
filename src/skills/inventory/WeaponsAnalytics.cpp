#include "skills/inventory/WeaponsAnalytics.h"

#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

// Returns "" if there is none.
template <class E>
std::string TextOf(std::optional<E> value) {
  if (!value) return "";
  std::string name(NameOf(*value));
  return name.empty() ? std::to_string(static_cast<int32_t>(*value)) : name;
}

std::string TextOf(std::optional<SkillCategory> weapon, std::optional<SkillRarity> rarity) {
  return TextOf(weapon) + (rarity ? "(" + TextOf(rarity) + ")" : "");
}

}  // namespace

int32_t GetWeaponsInt(const GameInventoryController& inventory) {
  int32_t packed = 0;
  for (InventorySlotType slot : GameInventoryController::WeaponsSlots) {
    const SkillProfile* weapon = inventory.GetSkillInSlot(slot);
    packed *= 100;
    if (weapon)
      packed += static_cast<int32_t>(weapon->Category()) * 10 + static_cast<int32_t>(weapon->Rarity());
  }
  return packed;
}

// Leading zeros are lost in the number. So an empty first slot is written as nothing, and a later one as
// None(None).
std::string GetWeaponsFromInt(int32_t packed) {
  auto digit = [packed]<class E>(int32_t place, E) {
    return packed >= place ? std::optional(static_cast<E>(packed / place % 10)) : std::nullopt;
  };
  auto weapon = [&](int32_t place) {
    return TextOf(digit(place * 10, SkillCategory()), digit(place, SkillRarity()));
  };
  return "[" + weapon(10000) + "," + weapon(100) + "," + weapon(1) + "]";
}

std::string GetWeaponsAnalytics(const GameInventoryController& inventory) {
  std::string text;
  for (InventorySlotType slot : GameInventoryController::WeaponsSlots) {
    const SkillProfile* weapon = inventory.GetSkillInSlot(slot);
    text += text.empty() ? "[" : ",";
    if (weapon) text += TextOf(std::optional(weapon->Category()), std::optional(weapon->Rarity()));
  }
  return text + "]";
}

}  // namespace Skelder
