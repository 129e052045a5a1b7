#pragma once

#include "engine/canvas/Controls.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/TapGuard.h"
#include "screens/lobby/Celebrations.h"
#include "screens/lobby/LoadoutItemCell.h"
#include "ui/Buttons.h"
#include "ui/IconCell.h"
#include "ui/View.h"

namespace Skelder {

// "objects/ui/LoadoutItemPopupView.json": explains what an item does and which characters can wear it. It is
// placed below the item's cell. Taps beside it reach the screen below.
class LoadoutItemPopupView final : public CanvasView {
public:
  void Setup(const std::string& itemName, const std::string& itemDescription);
  // For an item that the player doesn't own. With league 0, it can already be found.
  void ShowMissing(int32_t unlockLeague);
  struct Upgrade {
    int32_t Gold = 0;
    bool IsAtMaxLevel = false, HasEnoughItems = false;
  };
  void ShowOwned(const Upgrade& upgrade, bool canEquip);
  // Shows what the next level adds while the upgrade waits for its second tap. "" ends this.
  void SetTapToConfirm(const std::string& preview);
  // The button now confirms the upgrade, or offers the next one. Further taps of a hurried player don't mean
  // that.
  void GuardUpgrade() { TapGuard::Restart(_upgradeBtn->GetObject()); }
  void ShowCharacters(const std::vector<std::string>& icons, const std::string& currentIcon);
  void PlayUpgradeItemAnimation(int32_t oldLevel, int32_t newLevel, const std::string& itemSprite);

  // Places it below the cell, and inside the width of the other element.
  void PlaceBelow(const RectTransform& cell, const RectTransform& within);

  LoadoutItemCell& ItemCell() const { return *_loadoutItemCell; }
  Signal<> PressedUpgrade, PressedUse, PressedClose;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<RectTransform> _panel, _arrowUp;
  Ref<LoadoutItemCell> _loadoutItemCell;
  Ref<Text> _itemNameLabel, _itemDescriptionLabel, _upgradePreviewLabel, _tapToConfirmLabel, _missingLabel;
  Ref<PrimaryButton> _upgradeBtn, _equipBtn;
  Ref<Button> _closeBtn;
  Ref<SceneObject> _charactersPanel, _cellParent;
  std::vector<Ref<IconCell>> _characterCells;
  Ref<CelebrationPopup> _celebrationView;
  Ref<LevelUpCelebrationContent> _levelUpCelebration;
  float _celebrationDuration = 2;  // in seconds

  Color _bgDefault, _bgCurrentChar;  // behind the icon of a character

public:
  static constexpr auto Fields =
      FieldList(Field("CelebrationDuration", &LoadoutItemPopupView::_celebrationDuration),
                Field("Character", &LoadoutItemPopupView::_bgDefault),
                Field("CurrentCharacter", &LoadoutItemPopupView::_bgCurrentChar));
};

}  // namespace Skelder
