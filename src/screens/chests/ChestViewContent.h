#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/CharactersConfigObject.h"
#include "screens/Menus.h"

namespace Skelder {

// The numbers on a coin: how many cards the player has got, how many it has now, and how many the next level
// needs.
struct ChestViewCards {
  std::string Name;
  int32_t ActualLevel = 0;  // starts at 1
  int32_t Obtained = 0, AfterObtained = 0;
  int32_t ToUpgrade = 0;  // 0 at the highest level
};

struct ChestViewItemInfo {
  ChestViewCards Cards;
  int32_t Rarity = 0;  // starts at 0 for Common
  std::string Sprite;
};

struct ChestViewCharacterPowerPointInfo {
  ChestViewCards Cards;
  const CharacterObject* CharObj = nullptr;
};

struct ChestViewNewCharacterInfo {
  const CharacterObject* CharObj = nullptr;
  std::string SkillIcon;
};

// Everything that is shown when a chest is opened. Rewards without a chest are shown in the same way.
struct ChestViewContent {
  // Pictures of the chest, from whole to broken; empty without a chest
  std::vector<std::string> MountSprites;
  std::optional<ChestViewNewCharacterInfo> NewCharacterInfo;
  std::vector<ChestViewItemInfo> ItemsInfo;
  std::vector<ChestViewCharacterPowerPointInfo> CharactersPowerPointInfo;
  int32_t ObtainedSoftCurrency = 0, ObtainedHardCurrency = 0;

  bool HasNewCharacter() const { return NewCharacterInfo.has_value(); }
  bool HasCoins() const { return !ItemsInfo.empty() || !CharactersPowerPointInfo.empty(); }
  bool HasCurrency() const { return ObtainedSoftCurrency > 0 || ObtainedHardCurrency > 0; }
  bool HasOnlySoftAndHardCurrency() const { return !HasNewCharacter() && !HasCoins() && HasCurrency(); }
  bool IsEmpty() const { return !HasNewCharacter() && !HasCoins() && !HasCurrency(); }
};

// Only the first new character is shown. Characters and items that this version of the game doesn't know are
// left out.
ChestViewContent BuildChestViewContent(const SharedObjects& shared, const EarnedRewards& earned,
                                       const std::string& chestType = "");

}  // namespace Skelder
