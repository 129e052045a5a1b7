#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Tween.h"
#include "engine/canvas/Text.h"
#include "metagame/MetagameItemCache.h"
#include "metagame/MetagameItemDataMap.h"
#include "metagame/MetagameLoadoutCache.h"
#include "screens/lobby/ItemCard.h"
#include "ui/CellCollection.h"
#include "ui/Effects.h"

namespace Skelder {

// "objects/ui/EquippedLoadoutItemCell.json": a slot of a loadout, which can be empty.
class EquippedLoadoutItemCell final : public CellView {
public:
  void Setup(const std::string& itemSprite, MetagameRarityType rarity);
  // Without the button, nothing is visible. The plus sign shows whether there is a loadout yet.
  void SetEmpty(bool showAddButton, bool hasLoadout);
  void SetLevel(int32_t level, bool expanded);
  void SetSelected(bool isSelected);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<SceneObject> _itemContainer, _bgEmpty, _bgSelected, _levelPanel;
  Ref<ItemCard> _card;
  Ref<Image> _bgEmptyPlus;
  Ref<RectTransform> _rectSelectionAnim;
  Ref<Text> _levelLabel;
  std::optional<Vec3> _initialSelectionPos;
  Sequence _animSelected;

  Color _colorEmptyWithLoadout, _colorEmptyWithoutLoadout;

public:
  static constexpr auto Fields = FieldListWith(
      CellView::Fields, Field("EmptyWithLoadout", &EquippedLoadoutItemCell::_colorEmptyWithLoadout),
      Field("EmptyWithoutLoadout", &EquippedLoadoutItemCell::_colorEmptyWithoutLoadout));
};

// A row of these slots, in the order of its child objects.
class EquippedLoadoutView final : public BoundComponent {
public:
  // The arguments must outlive the view.
  void Setup(const MetagameItemCache& itemCache, const MetagameItemConfig& itemConfig,
             const MetagameItemDataMap& itemAssetConfig);
  void SetupView(std::function<void(CellView&)> onLoadoutCellClick);
  // To show levels, the player must own the items.
  void UpdateLoadout(const MetagameLoadout& loadout, bool withLevel, bool showAddButtonPlaceholder);
  // -1 selects none.
  void SetSelected(int32_t index);
  void SetHidden(bool hidden) { GetObject().SetActive(!hidden); }
  void AnimateAllCells();
  const std::vector<Ref<EquippedLoadoutItemCell>>& Cells() const { return _equippedLoadoutItemCells; }

protected:
  void Bind(Elements& elements) override { elements.FindAll("ItemCell", _equippedLoadoutItemCells); }
  void Bound() override;

private:
  Routine PunchOneAfterAnother();

  std::vector<Ref<EquippedLoadoutItemCell>> _equippedLoadoutItemCells;
  const MetagameItemCache* _itemCache = nullptr;
  const MetagameItemConfig* _itemConfig = nullptr;
  const MetagameItemDataMap* _itemAssetConfig = nullptr;
};

}  // namespace Skelder
