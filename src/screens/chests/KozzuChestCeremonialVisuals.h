#pragma once

#include <functional>
#include <vector>

#include "engine/Curve.h"
#include "engine/Routine.h"
#include "screens/chests/ChestViewContent.h"
#include "screens/chests/KozzuLootCoin.h"
#include "screens/chests/KozzuOpeningChest.h"
#include "screens/chests/LootCoinRow.h"
#include "ui/CurrencyBurst.h"
#include "ui/TouchDrag.h"

namespace Skelder {

// Presents an animal that the player has just won.
class OpenChestViewNewCharacterInfo final : public BoundComponent {
public:
  void Setup(const ChestViewNewCharacterInfo& character);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Text> _characterNameText, _characterDescriptionText, _skillNameText, _skillDescriptionText;
  Ref<Image> _skillIconImage;
};

// The player taps the chest until it breaks, sees what was in it, and closes the screen with another tap. A
// new character is shown alone. Otherwise, gold and gems are counted, and the coins for all other prizes fly
// into a row.
class KozzuChestCeremonialVisuals final : public BoundComponent {
public:
  // Shows the closed chest. It can't be opened until its content is known.
  void SetupCeremony(const std::string& chestSprite, bool showTutorialHand);
  void StartCeremony(ChestViewContent chestContent, std::function<void()> onClose);
  // Shows content without a chest. The coins open by themselves.
  void StartCeremonyRightAwayWithoutOpeningChest(ChestViewContent chestContent,
                                                 std::function<void()> onClose);
  void DeactivateChestImage() { _chest->GetObject().SetActive(false); }
  // True if the next tap closes the screen.
  bool IsDone() const;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  enum class Phase {
    Chest,    // taps break the chest
    Showing,  // taps do nothing
    Coins,    // a tap beside the coins opens all of them
    Done      // a tap closes the screen
  };
  void OnScreenClicked();
  void OnDrag(Vec2 delta);
  void OpenChest();
  Routine ShowCurrencies();
  Routine ShowNewCharacter();
  Routine ShowCoins();
  Routine ShowCoinsAndOpenThem();
  Routine AnimateCurrenciesRoutine();

  void InstantiateLootCoins();
  KozzuLootCoin& AddCoin();
  LootCoinSpace Space() const;
  Routine ShowCoinsStartAnimationRoutine();
  void AnimateCoinsExplosion(float time);
  Routine OpenAllCoinsRoutine();
  Routine ForceOpenCoin(Ref<KozzuLootCoin> coin);
  bool IsAllCoinsOpened() const;

  Ref<RectTransform> _backgroundImage;
  Ref<ScrollObserver> _scrollObserver;
  Ref<KozzuOpeningChest> _chest;
  Ref<SceneObject> _tutorialHand, _coinsRoot;
  Ref<SceneObject> _newCharacterContainer;
  Ref<OpenChestViewNewCharacterInfo> _newCharacterInfo;
  Ref<CharTextureRenderer> _newCharacterTextureRenderer;
  Ref<SceneObject> _currenciesContainer, _hardCurrencyContainer, _softCurrencyContainer;
  Ref<UITween_Add_Currency> _hardCurrencyText, _softCurrencyText;

  ChestViewContent _chestContent;
  std::function<void()> _onClose;
  Phase _phase = Phase::Chest;
  std::vector<Ref<KozzuLootCoin>> _lootCoins;  // in the order of the row
  std::vector<LootCoinPlace> _places;
  LootCoinPositionInfo _lootCoinPositionInfo;  // the present one
  float _scrollRange = 0;

  float _duration = 0.8f;  // seconds for which the coins fly
  float _delayBetweenOpenCoins = 0.5f, _delayToGoToFirstCoinWhenOpeningAllCoins = 0.8f;
  float _paddingPercent = 0.2f, _borderPercentDistance = 0.1f;
  float _dragForce = 1;                   // how far the row moves, as a share of the finger's way
  float _offsetToConsiderDragging = 112;  // a row that reaches further beyond the edge can be dragged
  LootCoinPositionInfo _lootCoinPositionInfoToFitScreen, _lootCoinPositionInfoWithDrag;
  float _heightOffset = 0;
  Curve _lerpCurve{std::vector<Curve::Key>{{0, 0}, {1, 1}}}, _backgroundCurve = _lerpCurve, _heightCurve = 0;

public:
  using Self = KozzuChestCeremonialVisuals;
  static constexpr auto Fields = FieldList(
      Field("Duration", &Self::_duration), Field("DelayBetweenOpenCoins", &Self::_delayBetweenOpenCoins),
      Field("DelayToFirstCoin", &Self::_delayToGoToFirstCoinWhenOpeningAllCoins),
      Field("PaddingPercent", &Self::_paddingPercent), Field("BorderPercent", &Self::_borderPercentDistance),
      Field("DragForce", &Self::_dragForce),
      Field("OffsetToConsiderDragging", &Self::_offsetToConsiderDragging),
      Field("FitScreen", &Self::_lootCoinPositionInfoToFitScreen),
      Field("WithDrag", &Self::_lootCoinPositionInfoWithDrag), Field("HeightOffset", &Self::_heightOffset),
      Field("LerpCurve", &Self::_lerpCurve), Field("BackgroundCurve", &Self::_backgroundCurve),
      Field("HeightCurve", &Self::_heightCurve));
};

}  // namespace Skelder
