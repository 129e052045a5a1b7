/*
 * Drives one prize coin from its setup to the shown prize. SetupCharacter or SetupItem picks the
 * look and fills in the hidden texts, and Play makes the coin ready once its flight is over. From
 * then on, _state goes from Ready through Pressed and Opening to Open, moved on by the player's
 * pointer or by a caller that runs the two public routines itself. The opening routine reveals the
 * prize and, unless the level is the highest, lets CountCards fill the bar.
 */
#include "screens/chests/KozzuLootCoin.h"

#include <algorithm>

#include "engine/CodeNeeds.h"
#include "engine/Numbers.h"
#include "engine/World.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

const Needs<KozzuLootCoin, RectTransform> needs;

void KozzuLootCoin::Bind(Elements& elements) {
  elements.Find("Coin", _anim);
  elements.Find("CoinFace", _face);
  elements.Find("CoinMark", _mark);
  elements.Find("PrizeContainer", _prizeContainer);
  elements.Find("PrizeImage", _prizeImage);
  elements.Find("Character", _charTextureRenderer);
  elements.Find("PrizeName", _prizeName);
  elements.Find("PrizeLevel", _prizeLevel);
  elements.Find("PrizeCount", _prizeCount);
  elements.Find("ItemBar", _itemBar);
  elements.Find("PrizeGlow", _glow);
  _shaker = Get<NoiseShaker>();
}

void KozzuLootCoin::SetupCharacter(const ChestViewCharacterPowerPointInfo& character, SceneObject& speaker) {
  SetupCoin(character.Cards, LookOf(true, 0));
  _character = character.CharObj;
  _speaker = &speaker;
}

void KozzuLootCoin::SetupItem(const ChestViewItemInfo& item) {
  SetupCoin(item.Cards, LookOf(false, item.Rarity));
  _prizeImage->Sprite = item.Sprite;
}

void KozzuLootCoin::SetupCoin(const ChestViewCards& cards, const CoinInfo& look) {
  _cards = cards;
  _face->Sprite = look.Sprite;
  _glow->StartColor = look.Glow;
  // A look with its own Burst replaces the glow, so the colour set above matters only for the
  // default one.
  if (look.Burst) _glow = look.Burst;
  _prizeContainer->SetActive(false);
  _prizeImage->GetObject().SetActive(false);
  _charTextureRenderer->GetObject().SetActive(false);
  _itemBar->GetObject().SetActive(false);
  _prizeName->Value = cards.Name;
  _prizeLevel->Value = Localized(GetWorld(), "LEVEL {0}", {std::to_string(cards.ActualLevel)});
  _prizeCount->Value = "X" + std::to_string(cards.Obtained);
}

// Returns the look for a rarity. An item that is rarer than all coins gets the rarest coin.
const KozzuLootCoin::CoinInfo& KozzuLootCoin::LookOf(bool isAnimal, int32_t rarity) const {
  const CoinInfo* best = nullptr;
  // With item coins of rarity 0, 1 and 3, an item of rarity 2 gets the coin for 1. For animals,
  // the rarity passed in is ignored. Without a match the first coin is used, so _coins must not be
  // empty.
  for (const CoinInfo& coin : _coins) {
    const bool isBetter = !best || coin.Rarity > best->Rarity;
    if (coin.IsAnimal == isAnimal && (isAnimal || coin.Rarity <= rarity) && isBetter) best = &coin;
  }
  return best ? *best : _coins.at(0);
}

void KozzuLootCoin::Play(Vec2 restingPlace) {
  _restingPlace = restingPlace;
  _state = State::Ready;
  if (_shaker) _shaker->Play();
}

// Touch

bool KozzuLootCoin::Reacts() const {
  return !IsInteractionDeactivated && (_state == State::Ready || _state == State::Pressed);
}

void KozzuLootCoin::OnPointerDown(const PointerEvent&) {
  if (Reacts()) StartRoutine(PlayPointerDownAnimationRoutine());
}

void KozzuLootCoin::OnPointerUp(const PointerEvent&) {
  if (Reacts()) StartRoutine(PlayOpenCoinAnimationRoutine());
}

// Also called when the finger drags the row. A coin that was touched then opens.
void KozzuLootCoin::OnPointerExit(const PointerEvent& event) {
  // Without this test, a pointer that merely crosses a ready coin would open it, since OnPointerUp
  // accepts Ready too.
  if (_state == State::Pressed) OnPointerUp(event);
}

// Opening

Routine KozzuLootCoin::PlayPointerDownAnimationRoutine() {
  _state = State::Pressed;
  _anim->PlayActionByName("Press");
  co_await NextFrame();
}

Routine KozzuLootCoin::PlayOpenCoinAnimationRoutine() {
  constexpr double untilTurned = 0.2, untilCards = 0.2, beforeCounting = 0.5;
  // Set before the first wait, so that a release or OpenAllCoinsRoutine doesn't open the coin
  // again.
  _state = State::Opening;
  IsInteractionDeactivated = true;
  if (_shaker) _shaker->Stop();
  MoveLocalTo(GetObject(), {_restingPlace.x, _restingPlace.y, 0}, _stopDuration);
  _anim->StopActionByName("Press");
  _anim->PlayActionByName("Open");
  SoundsManager::Play(SoundType::OpenChestPrizeReveal, GetObject());
  co_await Seconds(untilTurned);

  _mark->SetActive(false);
  _prizeContainer->SetActive(true);
  // The picture has its own timer beside this routine. With the default delay it appears about 0.7
  // seconds after the start, while the bar appears at 0.4 and starts to count at 0.9.
  DelayedCall(GetObject(), _showImageDelay, [this] { PlayImageAnimation(); });
  co_await Seconds(untilCards);

  // There are no more cards to collect at the highest level.
  if (_cards.ToUpgrade > 0) {
    _itemBar->GetObject().SetActive(true);
    _itemBar->Setup(std::max(0, _cards.AfterObtained - _cards.Obtained), _cards.ToUpgrade);
    co_await Seconds(beforeCounting);
    co_await CountCards();
  } else {
    co_await Seconds(beforeCounting);
  }
  // IsOpen is true only after the counting, so a tap can't close the screen before that.
  _state = State::Open;
}

// Create the animal only now. Otherwise its voice could be heard while the coin is closed.
void KozzuLootCoin::PlayImageAnimation() {
  SceneObject& prize = _character ? _charTextureRenderer->GetObject() : _prizeImage->GetObject();
  prize.SetActive(true);
  if (_character) _charTextureRenderer->Setup(*_character, *_speaker, false);
  prize.SetLocalScale({0.3f, 0.3f, 1});
  ScaleTo(prize, {1, 1, 1}, 0.35).SetEase(Ease::OutBack);
  _glow->Play();
}

Routine KozzuLootCoin::CountCards() {
  constexpr float duration = 0.5f;
  // If the player has 30 cards after winning 12, the count runs from 18 to 30. If fewer are left
  // than were won, it starts at 0.
  const int32_t before = std::max(0, _cards.AfterObtained - _cards.Obtained);
  SoundsManager::Play(SoundType::LevelUpgradeGain, GetObject());
  for (float time = 0; time < duration;) {
    time += GetWorld().Time.FrameSeconds;
    const float way = static_cast<float>(_cards.AfterObtained - before) * Clamp01(time / duration);
    _itemBar->Setup(before + Truncate<int32_t>(way), _cards.ToUpgrade);
    co_await NextFrame();
  }
  SoundsManager::Play(SoundType::LevelUpgradeGainStop, GetObject());
  _itemBar->Setup(_cards.AfterObtained, _cards.ToUpgrade);
}

}  // namespace Skelder
