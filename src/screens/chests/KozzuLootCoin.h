#pragma once

#include "engine/Names.h"
#include "engine/Routine.h"
#include "engine/Tween.h"
#include "engine/canvas/Pointer.h"
#include "engine/view/ParticleSystem.h"
#include "screens/chests/ChestViewContent.h"
#include "screens/lobby/CharTextureRenderer.h"
#include "screens/lobby/UpgradeBar.h"
#include "ui/Effects.h"
#include "ui/UITween.h"

namespace Skelder {

// A prize from a chest: cards for a character or an item. The coin is closed until the player presses it.
// Then it turns over, shows the prize and counts the cards.
class KozzuLootCoin final : public BoundComponent,
                            public IPointerDown,
                            public IPointerUp,
                            public IPointerExit,
                            public IPointerClick {
public:
  // The look of the coins for one rarity, or for characters.
  struct CoinInfo {
    bool IsAnimal = false;
    int32_t Rarity = 0;
    PictureName Sprite;
    Skelder::Color Glow;
    Ref<ParticleSystem> Burst;  // in place of "PrizeGlow" in the colour `Glow`
    static constexpr auto Fields = FieldList(
        Field("IsAnimal", &CoinInfo::IsAnimal), Field("Rarity", &CoinInfo::Rarity),
        Field("Sprite", &CoinInfo::Sprite), Field("Glow", &CoinInfo::Glow), Field("Burst", &CoinInfo::Burst));
  };

  void SetupCharacter(const ChestViewCharacterPowerPointInfo& character, SceneObject& speaker);
  void SetupItem(const ChestViewItemInfo& item);

  bool IsOpen() const { return _state == State::Open; }
  bool IsOpening() const { return _state == State::Opening; }
  bool IsInteractionDeactivated = true;

  // The coin has arrived and can be opened. It then moves to `restingPlace`.
  void Play(Vec2 restingPlace);
  Routine PlayPointerDownAnimationRoutine();
  Routine PlayOpenCoinAnimationRoutine();

  Signal<> OnClick;

  void OnPointerDown(const PointerEvent&) override;
  void OnPointerUp(const PointerEvent&) override;
  void OnPointerExit(const PointerEvent&) override;
  void OnPointerClick(const PointerEvent&) override { OnClick(); }

protected:
  void Bind(Elements& elements) override;

private:
  enum class State { Flying, Ready, Pressed, Opening, Open };
  bool Reacts() const;
  void SetupCoin(const ChestViewCards& cards, const CoinInfo& look);
  const CoinInfo& LookOf(bool isAnimal, int32_t rarity) const;
  void PlayImageAnimation();
  Routine CountCards();

  Ref<UITween_ActionPlayer> _anim;
  Ref<Image> _face, _prizeImage;
  Ref<SceneObject> _mark, _prizeContainer;  // visible on the closed coin, and on the open one
  Ref<CharTextureRenderer> _charTextureRenderer;
  Ref<Text> _prizeName, _prizeLevel, _prizeCount;
  Ref<UpgradeBar> _itemBar;
  Ref<ParticleSystem> _glow;
  Ref<NoiseShaker> _shaker;

  State _state = State::Flying;
  Vec2 _restingPlace;
  ChestViewCards _cards;
  const CharacterObject* _character = nullptr;  // null for an item
  Ref<SceneObject> _speaker;

  std::vector<CoinInfo> _coins;
  float _stopDuration = 0.3f;    // how many seconds it takes to fall to the floor
  float _showImageDelay = 0.5f;  // between the name and the picture of the prize

public:
  static constexpr auto Fields =
      FieldList(Field("Coins", &KozzuLootCoin::_coins), Field("StopDuration", &KozzuLootCoin::_stopDuration),
                Field("ShowImageDelay", &KozzuLootCoin::_showImageDelay));
};

}  // namespace Skelder
