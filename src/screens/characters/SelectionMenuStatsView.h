#pragma once

#include "screens/characters/CharSkillTooltipView.h"
#include "screens/characters/CharStatsSlotView.h"
#include "screens/characters/CharWeaponTooltipView.h"
#include "screens/lobby/UpgradeBar.h"
#include "ui/Buttons.h"

namespace Skelder {

class GameConfig;
class LeagueBadgeView;
class MetagameCharacterConfig;
struct CharacterObject;
struct CharState;
struct MetagameCharacter;

// Shows what a character can do, and below that its next level or where it can be found.
class SelectionMenuStatsView final : public BoundComponent {
public:
  // `config` must outlive the view.
  void Setup(const GameConfig& config) { _config = &config; }

  // `cost` is that of the next level. A preview also shows what this level adds, if there are enough cards.
  struct Upgrade {
    int32_t Gold = 0;
    int32_t CardsCollected = 0, CardsNeeded = 0;  // for the next level
    bool HasEnoughCards() const { return CardsCollected >= CardsNeeded; }
  };
  void ShowOwned(const CharacterObject& character, int32_t level, const Upgrade& upgrade, bool showPreview);
  void ShowLocked(const CharacterObject& character, const CharState& state);
  void HideTooltips();

  std::function<void()> UpgradeCallback;
  PrimaryButton& UpgradeCharButton() const { return *_upgradeButton; }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void SetupCharDetails(const CharacterObject& character, int32_t level, bool showPreview);
  void OnSkillSlotClick(bool isActive);
  void OnWeaponSlotClick(size_t slot);
  // Returns false if this tooltip was open, because the tap then closes it.
  bool SwitchTooltip(int tooltip);

  const GameConfig* _config = nullptr;
  const CharacterObject* _character = nullptr;
  int32_t _level = 0;

  Ref<CharSkillSlotView> _passiveView, _abilityView;
  Ref<CharStatsSlotView> _heartView, _speedView;
  std::vector<Ref<CharStatsSlotView>> _weaponsView;
  Ref<SceneObject> _upgradePanel, _lockedPanel;
  Ref<Text> _upgradeToLevelLabel, _tapToConfirmLabel, _unlockAtLabel, _unlockLeagueLabel;
  Ref<UpgradeBar> _upgradeBar;
  Ref<PrimaryButton> _upgradeButton;
  Ref<LeagueBadgeView> _leagueBadgeView;
  Ref<CharSkillTooltipView> _charSkillTooltip;
  Ref<CharWeaponTooltipView> _charWeaponTooltip;
  int _openTooltip = 0;
};

}  // namespace Skelder
