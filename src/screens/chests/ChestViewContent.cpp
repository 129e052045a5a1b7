#include "screens/chests/ChestViewContent.h"

#include <algorithm>

#include "screens/lobby/CanShow.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {

class ContentBuilder {
public:
  explicit ContentBuilder(const SharedObjects& shared) : _shared(shared) {}

  std::vector<std::string> Chest(const std::string& type) const {
    std::vector<std::string> sprites;
    constexpr int32_t brokenPieces = 3;
    for (int32_t piece = 0; piece <= brokenPieces; piece++)
      sprites.push_back(Items().TryGetBrokenChestSprite(type, piece));
    return sprites;
  }

  ChestViewNewCharacterInfo NewCharacter(const CharacterObject& character) const {
    const GameSkillsConfig& skills = _shared.GameConfig->SkillsConfig;
    std::string icon;
    if (skills.HasSkillObject(SkillCategory::Special, character.Special))
      icon = skills.GetSkillObject(SkillCategory::Special, character.Special).Sprite.at(0);
    return {&character, icon};
  }

  ChestViewCharacterPowerPointInfo PowerPoints(const CharacterObject& character, int32_t obtained) const {
    const MetagameCharacterConfig& config = _shared.Clients.Config->CharacterConfig;
    const auto& owned = Caches().InventoryCache->GetMetagameCharacter(character.Key);
    return {{.Name = Text(character.Name),
             .ActualLevel = owned.Level + 1,
             .Obtained = obtained,
             .AfterObtained = std::max(0, config.GetAmount(character.Key, owned.Level, owned.Amount)),
             .ToUpgrade = config.GetAmountToUpgrade(character.Key, owned.Level)},
            &character};
  }

  ChestViewItemInfo Item(const std::string& key, int32_t obtained) const {
    const MetagameItem& owned = Caches().ItemCache->GetItem(key);
    return {{.Name = Text(owned.LocKeyName()),
             .ActualLevel = owned.Level,
             .Obtained = std::min(owned.MaxAmount, obtained),
             .AfterObtained = owned.CurrentAmount,
             .ToUpgrade = owned.AmountToUpgrade},
            std::max(0, static_cast<int32_t>(owned.Rarity) - 1),
            Items().GetItemSprite(key)};
  }

private:
  const MetagameItemDataMap& Items() const { return *_shared.Data.MetagameItems; }
  const MetagameCacheCollection& Caches() const { return _shared.Clients.Caches; }
  std::string Text(const std::string& key) const { return Localized(_shared.Templates.GetWorld(), key); }

  const SharedObjects& _shared;
};

}  // namespace

ChestViewContent BuildChestViewContent(const SharedObjects& shared, const EarnedRewards& earned,
                                       const std::string& chestType) {
  const ContentBuilder builder(shared);
  ChestViewContent content;
  if (!chestType.empty()) content.MountSprites = builder.Chest(chestType);
  const MetagameCacheCollection& caches = shared.Clients.Caches;
  for (const Reward& reward : earned.Rewards) {
    if (!CanShow(shared, reward)) continue;
    if (reward.Category == RewardCategory::Character) {
      const auto& character = *shared.GameConfig->CharactersConfig.GetCharacterByKey(reward.Type);
      if (std::ranges::count(earned.NewCharacters, reward.Type) > 0) {
        if (!content.HasNewCharacter()) content.NewCharacterInfo = builder.NewCharacter(character);
      } else if (caches.InventoryCache->HasCharacter(reward.Type)) {
        content.CharactersPowerPointInfo.push_back(builder.PowerPoints(character, reward.Amount));
      }
    } else if (reward.Category == RewardCategory::Item && caches.ItemCache->HasItem(reward.Type)) {
      content.ItemsInfo.push_back(builder.Item(reward.Type, reward.Amount));
    }
  }
  content.ObtainedSoftCurrency = GetGoldRewards(earned.Rewards);
  content.ObtainedHardCurrency = GetGemRewards(earned.Rewards);
  return content;
}

}  // namespace Skelder
