#pragma once

#include "screens/characters/CharSelector.h"
#include "screens/characters/LoadoutSelectionView.h"
#include "screens/characters/SelectionMenuStatsView.h"
#include "screens/lobby/Celebrations.h"
#include "screens/lobby/EquippedLoadoutView.h"
#include "screens/menu/MenuViewController.h"
#include "ui/Overlayer.h"

namespace Skelder {

// Shows all characters, what the one in the middle can do, and its items.
class SelectionMenuView final : public MenuView {
public:
  struct CharInfo {
    std::string Name, Description;  // keys of texts
    int32_t Trophies = 0, Level = 0;
    bool IsLocked = false;
  };
  void SetCharInfo(const CharInfo& info);
  // Opens the list of all items, which covers the character's numbers.
  void ShowItems(const std::string& nameKey, const std::string& icon);
  void HideItems();
  void PlayUpgradeCharAnimation(int32_t oldLevel, int32_t newLevel, const std::string& icon);

  Signal<> ChooseCharacterAction, CharTryAction, RankingButtonAction, AutoEquipItemsAction;
  Ref<Skelder::CharSelector> CharSelector;
  Ref<SelectionMenuStatsView> MenuStats;
  Ref<Skelder::EquippedLoadoutView> EquippedLoadoutView;
  Ref<Skelder::LoadoutSelectionView> LoadoutSelectionView;
  Ref<Skelder::RelayClick> RelayClick;
  Ref<Skelder::Overlayer> Overlayer;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void MoveLeftSide(float by);
  void ShowAutoEquip();

  Ref<Text> _charName, _charTrophies, _charLevel, _helpText;
  Ref<SceneObject> _trophies, _disabledCharImg, _helpImage;
  Ref<PrimaryButton> _charSelectButton, _charTryButton, _autoEquipButton;
  Ref<SceneObject> _autoEquip;
  bool _isLocked = false;
  Ref<Button> _rankingButton, _charInfoButton;
  std::vector<Ref<SceneObject>> _besideItems;  // hidden while the list of items is open
  Ref<RectTransform> _leftSide;                // moves to make room for the list
  std::optional<Vec3> _leftSidePlace;
  Ref<CelebrationPopup> _celebrationView;
  Ref<LevelUpCelebrationContent> _levelUpCelebration;
  float _celebrationDuration = 2;  // in seconds
  Color _enabledColor, _disabledColor;

public:
  static constexpr auto Fields =
      FieldList(Field("CelebrationDuration", &SelectionMenuView::_celebrationDuration),
                Field("Unlocked", &SelectionMenuView::_enabledColor),
                Field("Locked", &SelectionMenuView::_disabledColor));
};

}  // namespace Skelder
