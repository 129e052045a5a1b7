#pragma once

#include "metagame/MetagameCacheCollection.h"
#include "screens/rewards/RewardItemView.h"
#include "ui/CellCollection.h"

namespace Skelder {

// The colours of a cell, the place of its picture, and what only this kind of product shows.
struct ShopCellLook {
  Color Top, Bottom, PriceTop, PriceBottom;
  Vec2 PicturePosition, PictureSize;  // from the middle of the cell
  Ref<SceneObject> Extra;
  static constexpr auto Fields =
      FieldList(Field("Top", &ShopCellLook::Top), Field("Bottom", &ShopCellLook::Bottom),
                Field("PriceTop", &ShopCellLook::PriceTop), Field("PriceBottom", &ShopCellLook::PriceBottom),
                Field("PicturePosition", &ShopCellLook::PicturePosition),
                Field("PictureSize", &ShopCellLook::PictureSize), Field("Extra", &ShopCellLook::Extra));
};

// "objects/ui/ShopCell.json": a product with its price and its first reward.
class ShopCellView final : public CellView {
public:
  void Setup(const MetagameItemDataMap& items, const ShopProduct& product, const Reward& reward,
             const std::string& priceText);
  // Shows an empty place for an offer that a league unlocks. It is filled on the day after the player has
  // reached the league.
  void SetupLocked(int32_t league, bool isLeagueReached);
  void SetupReward(const MetagameItemDataMap& items, const Reward& reward, bool isOfferBought);
  void UpdateUpgradeBar(int32_t value, int32_t total) { _rewardView->SetupUpgradeBar(true, value, total); }
  void SetLook(const ShopCellLook& look);

protected:
  void Bind(Elements& elements) override;
  void Bound() override { SetLook(_look); }

private:
  ShopCellLook _look;
  Ref<Text> _priceText, _lockedText, _lockedLeague;
  Ref<Image> _currencyImage, _face, _priceBar;
  Ref<RectTransform> _picture;
  Ref<RewardItemView> _rewardView;
  Ref<SceneObject> _productPanel, _boughtMark, _lockedPanel;

public:
  static constexpr auto Fields = FieldListWith(CellView::Fields, Field("Look", &ShopCellView::_look));
};

// "objects/ui/ShopCellContainerView.json": a cell in a section of the shop. It chooses the look for its
// product.
class ShopCellContainerView final : public CellView {
public:
  struct Owned {
    int32_t League;
    const MetagameInventoryCache& Inventory;
    const MetagameItemCache& Items;
    const MetagameCharacterConfig& CharacterConfig;
  };
  void Setup(const MetagameItemDataMap& items, const ShopProduct& product, const std::string& priceText,
             const Owned& owned);

protected:
  void Bind(Elements& elements) override { elements.Find("Cell", _cell); }

private:
  void SetLook(const ShopCellLook& look);

  Ref<ShopCellView> _cell;
  ShopCellLook _freeCharacter, _free, _character, _item, _plain;  // set by the template

public:
  static constexpr auto Fields = FieldListWith(
      CellView::Fields, Field("FreeCharacter", &ShopCellContainerView::_freeCharacter),
      Field("Free", &ShopCellContainerView::_free), Field("Character", &ShopCellContainerView::_character),
      Field("Item", &ShopCellContainerView::_item), Field("Plain", &ShopCellContainerView::_plain));
};

// The cards for the next level of a character, and how many that level needs.
struct UpgradeProgress {
  int32_t Value = 0, Total = 0;
};
UpgradeProgress CharacterProgress(const std::string& charId, const MetagameInventoryCache& inventory,
                                  const MetagameCharacterConfig& config);

}  // namespace Skelder
