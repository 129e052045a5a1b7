/*
 * Presents rewards step by step, with _phase deciding what a tap does. SetupCeremony shows the
 * closed chest, StartCeremony hands over the content and lets taps count, and the burst of the
 * chest calls OpenChest, which picks one of three routines: currencies, a new character or a row
 * of coins. Content without a chest goes through the same choice, except that its coins open on
 * their own. Taps arrive in OnScreenClicked. The coin routines share _lootCoins, _places and
 * _scrollRange, which are filled in that order.
 */
#include "screens/chests/KozzuChestCeremonialVisuals.h"

#include <algorithm>

#include "engine/CodeNeeds.h"
#include "engine/World.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"
#include "ui/ScreenSettings.h"

namespace Skelder {

void OpenChestViewNewCharacterInfo::Bind(Elements& elements) {
  elements.Find("CharacterName", _characterNameText);
  elements.Find("CharacterDescription", _characterDescriptionText);
  elements.Find("SkillName", _skillNameText);
  elements.Find("SkillDescription", _skillDescriptionText);
  elements.Find("SkillIcon", _skillIconImage);
}

void OpenChestViewNewCharacterInfo::Setup(const ChestViewNewCharacterInfo& character) {
  const World& world = GetWorld();
  _characterNameText->Value = Localized(world, character.CharObj->Name);
  _characterDescriptionText->Value = Localized(world, character.CharObj->Description);
  _skillNameText->Value = Localized(world, character.CharObj->ActiveName);
  _skillDescriptionText->Value = Localized(world, character.CharObj->ActiveDesc);
  _skillIconImage->Sprite = character.SkillIcon;
}

void KozzuChestCeremonialVisuals::Bind(Elements& elements) {
  elements.Find("Background", _backgroundImage);
  elements.Find("ScrollArea", _scrollObserver);
  elements.Find("Chest", _chest);
  elements.Find("TutorialHand", _tutorialHand);
  elements.Find("CoinsContainer", _coinsRoot);
  elements.Find("NewCharacterContainer", _newCharacterContainer);
  elements.Find("NewCharacterInfo", _newCharacterInfo);
  elements.Find("NewCharacter", _newCharacterTextureRenderer);
  elements.Find("Currencies", _currenciesContainer);
  elements.Find("HardCurrency", _hardCurrencyContainer);
  elements.Find("SoftCurrency", _softCurrencyContainer);
  elements.Find("HardCurrencyText", _hardCurrencyText);
  elements.Find("SoftCurrencyText", _softCurrencyText);
}

void KozzuChestCeremonialVisuals::Bound() {
  for (const auto& hidden : {_tutorialHand, _newCharacterContainer, _currenciesContainer})
    hidden->SetActive(false);
  _scrollObserver->OnClickCallback.ConnectForever([this] { OnScreenClicked(); });
  _scrollObserver->OnDragCallback.ConnectForever([this](Vec2 delta) { OnDrag(delta); });
}

void KozzuChestCeremonialVisuals::SetupCeremony(const std::string& chestSprite, bool showTutorialHand) {
  _tutorialHand->SetActive(showTutorialHand);
  _chest->Setup(chestSprite, [this] { OpenChest(); });
}

void KozzuChestCeremonialVisuals::StartCeremony(ChestViewContent chestContent,
                                                std::function<void()> onClose) {
  // The content has to be in place before StartCeremonial lets taps through, since the last tap
  // leads to OpenChest, which reads it.
  _chestContent = std::move(chestContent);
  _onClose = std::move(onClose);
  _chest->RefreshChestSprites(_chestContent.MountSprites);
  _chest->StartCeremonial();
}

void KozzuChestCeremonialVisuals::StartCeremonyRightAwayWithoutOpeningChest(ChestViewContent chestContent,
                                                                            std::function<void()> onClose) {
  _chestContent = std::move(chestContent);
  _onClose = std::move(onClose);
  DeactivateChestImage();
  _phase = Phase::Showing;
  if (_chestContent.HasOnlySoftAndHardCurrency()) {
    StartRoutine(ShowCurrencies());
  } else if (_chestContent.HasNewCharacter()) {
    StartRoutine(ShowNewCharacter());
  } else {
    StartRoutine(ShowCoinsAndOpenThem());
  }
}

void KozzuChestCeremonialVisuals::OpenChest() {
  _phase = Phase::Showing;
  _tutorialHand->SetActive(false);
  if (_chestContent.HasOnlySoftAndHardCurrency()) {
    StartRoutine(ShowCurrencies());
  } else if (_chestContent.HasNewCharacter()) {
    StartRoutine(ShowNewCharacter());
  } else {
    StartRoutine(ShowCoins());
  }
}

// If the player opens the coins one by one, _phase stays at Coins, so the coins themselves are
// asked. OpenAllCoinsRoutine sets Done instead.
bool KozzuChestCeremonialVisuals::IsDone() const {
  return _phase == Phase::Done || (_phase == Phase::Coins && IsAllCoinsOpened());
}

void KozzuChestCeremonialVisuals::OnScreenClicked() {
  // A drag must not count as a tap, or scrolling the row would open the coins or close the screen.
  if (_scrollObserver->IsDragging) return;
  if (IsDone()) {
    if (_onClose) _onClose();
  } else if (_phase == Phase::Chest) {
    _chest->OnButtonClick();
  } else if (_phase == Phase::Coins) {
    StartRoutine(OpenAllCoinsRoutine());
  }
}

// Gold and gems

Routine KozzuChestCeremonialVisuals::AnimateCurrenciesRoutine() {
  constexpr double counting = 1;
  _currenciesContainer->SetActive(_chestContent.HasCurrency());
  _hardCurrencyContainer->SetActive(_chestContent.ObtainedHardCurrency > 0);
  _softCurrencyContainer->SetActive(_chestContent.ObtainedSoftCurrency > 0);
  _hardCurrencyText->PlayTo(_chestContent.ObtainedHardCurrency);
  _softCurrencyText->PlayTo(_chestContent.ObtainedSoftCurrency);
  co_await Seconds(counting);
}

Routine KozzuChestCeremonialVisuals::ShowCurrencies() {
  constexpr double untilDone = 0.5;
  co_await AnimateCurrenciesRoutine();
  co_await Seconds(untilDone);
  _phase = Phase::Done;
}

// A new character

Routine KozzuChestCeremonialVisuals::ShowNewCharacter() {
  constexpr double untilDone = 2;
  const CharacterObject& character = *_chestContent.NewCharacterInfo->CharObj;
  _newCharacterContainer->SetActive(true);
  _newCharacterTextureRenderer->Setup(character, GetObject(), true);
  _newCharacterInfo->Setup(*_chestContent.NewCharacterInfo);
  SoundEvents::Play(character.GetSoundEvent(SoundType::CharacterVOCharConfirm), GetObject());
  co_await Seconds(untilDone);
  _phase = Phase::Done;
}

// Coins

LootCoinSpace KozzuChestCeremonialVisuals::Space() const {
  // Needs at least one coin, because the size of the first one stands for all.
  // InstantiateLootCoins therefore adds the coins before it asks for the space.
  return {.View = Get<RectTransform>()->Size(),
          .Coin = _lootCoins.at(0)->Get<RectTransform>()->Size(),
          .Border = _borderPercentDistance,
          .Notch = ScreenSettings::Of(GetWorld()).NotchWidthPercentage(),
          .MayStickOut = _offsetToConsiderDragging};
}

KozzuLootCoin& KozzuChestCeremonialVisuals::AddCoin() {
  auto& coin =
      CreateObject<"ui/LootCoin", KozzuLootCoin>(GetWorld().Service<TemplateLibrary>(), _coinsRoot.Get());
  // When all coins are open, tapping a coin has the same effect as tapping beside it.
  coin.OnClick.ConnectForever([this] {
    // The tap that opens the last coin can't close the screen as well, because that coin is still
    // opening and IsDone is false.
    if (IsDone()) OnScreenClicked();
  });
  _lootCoins.push_back(&coin);
  return coin;
}

void KozzuChestCeremonialVisuals::InstantiateLootCoins() {
  for (const auto& character : _chestContent.CharactersPowerPointInfo)
    AddCoin().SetupCharacter(character, GetObject());
  for (const auto& item : _chestContent.ItemsInfo) AddCoin().SetupItem(item);
  const auto quantity = static_cast<int32_t>(_lootCoins.size());
  // If _lootCoinPositionInfoToFitScreen has 5 Elements, up to 5 coins get a layout computed to
  // fit, and 6 coins get the fixed layout for a row that can be dragged.
  _lootCoinPositionInfo = _lootCoinPositionInfoToFitScreen.Elements >= quantity
                              ? GetLootCoinPositionInfoToFitScreen(_lootCoinPositionInfoToFitScreen, Space(),
                                                                   quantity, _paddingPercent)
                              : _lootCoinPositionInfoWithDrag;
  _places = PlaceLootCoins(_lootCoinPositionInfo, Space(), quantity, _heightOffset);
}

void KozzuChestCeremonialVisuals::AnimateCoinsExplosion(float time) {
  constexpr float spread = 0.4f;  // how much later the last coin starts than the first
  for (size_t i = 0; i < _lootCoins.size(); i++) {
    // With 4 coins, the delays are 0, 0.1, 0.2 and 0.3. Each flight takes 1 - spread = 0.6 of the
    // time, so the last coin arrives at 0.9. At time 0.6 that coin has own = (0.6 - 0.3) / 0.6 =
    // 0.5. As a delay stays below spread, each coin is in place at time 1.
    const float delay = spread * static_cast<float>(i) / static_cast<float>(_lootCoins.size());
    const float own = Clamp01((time - delay) / (1 - spread));
    const float way = _lerpCurve.At(own);
    SceneObject& coin = _lootCoins[i]->GetObject();
    const Vec2 place = _places[i].Closed * way;
    coin.SetLocalPosition({place.x, place.y + _heightCurve.At(own), 0});
    coin.SetLocalScale(Vec3{1, 1, 1} * (_lootCoinPositionInfo.Scale * Lerp(0.5f, 1, way)));
  }
  _backgroundImage->GetObject().SetLocalScale(Vec3{1, 1, 1} * Lerp(1.5f, 1, _backgroundCurve.At(time)));
}

// The coins fly from the middle of the screen, where the chest was, to their places in the row.
Routine KozzuChestCeremonialVisuals::ShowCoinsStartAnimationRoutine() {
  for (float time = 0; time < _duration;) {
    // Time is added before drawing and the share is clamped, so the last pass draws exactly 1 even
    // if the frame overshoots _duration.
    time += GetWorld().Time.FrameSeconds;
    AnimateCoinsExplosion(Clamp01(time / _duration));
    co_await NextFrame();
  }
  for (size_t i = 0; i < _lootCoins.size(); i++) _lootCoins[i]->Play({_places[i].Closed.x, _places[i].OpenY});
}

Routine KozzuChestCeremonialVisuals::ShowCoins() {
  InstantiateLootCoins();
  StartRoutine(AnimateCurrenciesRoutine());
  co_await ShowCoinsStartAnimationRoutine();
  _scrollRange = GetLootCoinScrollRange(_lootCoinPositionInfo, Space(), _places);
  // Coins are created with interaction turned off, so none can be opened in flight, before it has
  // its resting place.
  for (const auto& coin : _lootCoins) coin->IsInteractionDeactivated = false;
  _phase = Phase::Coins;
}

Routine KozzuChestCeremonialVisuals::ShowCoinsAndOpenThem() {
  constexpr double untilOpening = 0.2;
  co_await ShowCoins();
  // ShowCoins ends in Phase::Coins, where a tap would start OpenAllCoinsRoutine a second time
  // during the wait.
  _phase = Phase::Showing;
  co_await Seconds(untilOpening);
  co_await OpenAllCoinsRoutine();
}

void KozzuChestCeremonialVisuals::OnDrag(Vec2 delta) {
  if (_phase != Phase::Coins && _phase != Phase::Done) return;
  const float moved = _dragForce * delta.x / ScreenSettings::Of(GetWorld()).Scale();
  // The row may move equally far to both sides. With a _scrollRange of 300, a drag of 50 from 280
  // stops at 300. With 0, the row stays in the middle.
  const float x = std::clamp(_coinsRoot->LocalPosition().x + moved, -_scrollRange, _scrollRange);
  _coinsRoot->SetLocalPosition({x, 0, 0});
}

bool KozzuChestCeremonialVisuals::IsAllCoinsOpened() const {
  return !_lootCoins.empty() &&
         std::ranges::all_of(_lootCoins, [](const auto& coin) { return coin->IsOpen(); });
}

Routine KozzuChestCeremonialVisuals::ForceOpenCoin(Ref<KozzuLootCoin> coin) {
  // The coin is taken by value because this routine runs on after the loop that started it has
  // moved to the next coin. It calls the coin's routines directly, so IsInteractionDeactivated
  // doesn't block it.
  constexpr double pressed = 0.1;
  co_await coin->PlayPointerDownAnimationRoutine();
  co_await Seconds(pressed);
  co_await coin->PlayOpenCoinAnimationRoutine();
}

// Opens the coins one after another. A long row scrolls meanwhile, beginning with the first coin.
Routine KozzuChestCeremonialVisuals::OpenAllCoinsRoutine() {
  // Leaving Phase::Coins at once stops a second tap from starting this routine again and stops
  // drags from fighting with the automatic scroll.
  _phase = Phase::Showing;
  for (const auto& coin : _lootCoins) coin->IsInteractionDeactivated = true;
  if (_scrollRange > 0) {
    constexpr double lag = 0.1, end = 0.5;
    MoveLocalTo(*_coinsRoot, {_scrollRange, 0, 0}, _delayToGoToFirstCoinWhenOpeningAllCoins);
    co_await Seconds(_delayToGoToFirstCoinWhenOpeningAllCoins);
    // The scroll ends two border widths before the far end. With a view of 2000, a border of 0.1
    // and a range of 900, it goes from 900 to 400 - 900 = -500. Ten coins take 10 * (0.5 + 0.1) +
    // 0.5 = 6.5 seconds.
    const float last = 2 * _borderPercentDistance * Space().View.x - _scrollRange;
    MoveLocalTo(*_coinsRoot, {last, 0, 0},
                static_cast<double>(_lootCoins.size()) * (_delayBetweenOpenCoins + lag) + end)
        .SetEase(Ease::Linear);  // at the same speed as the coins open
  }
  for (const auto& coin : _lootCoins) {
    const bool isClosed = !coin->IsOpen() && !coin->IsOpening();
    if (isClosed) StartRoutine(ForceOpenCoin(coin));
    // In a scrolling row, an open coin still takes its turn, so that the opening keeps step with
    // the scroll. In a row that stands still, it is skipped without a pause.
    if (isClosed || _scrollRange > 0) co_await Seconds(_delayBetweenOpenCoins);
  }
  while (!IsAllCoinsOpened()) co_await NextFrame();
  _phase = Phase::Done;
}

}  // namespace Skelder
