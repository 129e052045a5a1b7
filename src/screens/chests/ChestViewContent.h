#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/CharactersConfigObject.h"
#include "screens/Menus.h"

namespace Skelder {

// What one coin tells about its cards: how many the player has got, has now, and needs for the next level.
struct ChestViewCards {
  std::string Name;
  int32_t ActualLevel = 0;  // as players count
  int32_t Obtained = 0, AfterObtained = 0;
  int32_t ToUpgrade = 0;  // 0 at the top level
};

struct ChestViewItemInfo {
  ChestViewCards Cards;
  int32_t Rarity = 0;  // from 0, which is Common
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

// Everything that the opening of a chest shows. Rewards that come without a chest are shown in the same way.
struct ChestViewContent {
  std::vector<std::string> MountSprites;  // the chest, whole and ever more broken; none without a chest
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
