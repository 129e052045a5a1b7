#pragma once

#include <functional>
#include <optional>

#include "engine/Signal.h"
#include "engine/canvas/Pointer.h"
#include "screens/characters/CharStateView.h"
#include "screens/characters/CharacterRing.h"
#include "screens/lobby/CharacterStage.h"

namespace Skelder {

class CharacterRenderer;
struct CharacterObject;

// A ring with all characters, in the image "CharTexture". Dragging or tapping turns it. The character that
// stops in the middle starts to move.
class CharSelector final : public BoundComponent, public IPointerClick, public IDrag, public IFrameObserver {
public:
  using StateOf = std::function<CharState(const CharacterObject&)>;

  // Must be called once, with the characters in their order from right to left. It raises `OnCharChange` for
  // the one in the middle.
  void Setup(const std::string& currentCharId, const std::vector<const CharacterObject*>& characters,
             const StateOf& stateOf);
  void SetupCharsStateUI(const StateOf& stateOf);
  // Hides the labels of the other characters, for a panel that covers a part of the ring.
  void LabelOnlyTheMiddle(bool isOnlyMiddle) { _labelsOnlyMiddle = isOnlyMiddle; }
  // Ends the voices of all characters. Call this when the screen closes.
  void StopSounds();

  // Raised when a character reaches or passes the middle.
  Signal<const CharacterObject&> OnCharChange;

  void OnPointerClick(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent&) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent&) override;
  void OnFrame() override;

protected:
  void Bind(Elements& elements) override { elements.Find("CharTexture", _charTexture); }
  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;

private:
  struct SelectableChar {
    const CharacterObject* CharObj;
    CharState State;
    Ref<SceneObject> Model, Pedestal;
    Ref<CharacterRenderer> CharRenderer;
    Ref<CharStateView> StateView;
  };
  void Add(const CharacterObject& character, const CharState& state);
  void Place(SelectableChar& character, float place);
  void OnCharChanged();
  // Converts canvas units from the middle of the picture to places on the ring.
  float InPlaces(float pixels) const;

  Ref<RawImage> _charTexture;
  Ref<CharacterStage> _stage;
  std::vector<SelectableChar> _selectableChars;
  std::optional<CharacterRing> _ring;
  size_t _selectedCharIndex = 0;
  std::optional<size_t> _playing;  // the character that is moving
  bool _labelsOnlyMiddle = false;

  // Set by the template, in units of the world.
  float _height = 5.45f;  // the visible height
  float _ground = 0.23f;  // the height of the ground, as a share of the picture from the bottom
  float _apart = 2.4f;
  float _back = 1.5f;  // how much further behind the other characters stand
  float _maxScale = 1.45f;
  float _cameraAngle = 12;    // in degrees
  float _inertiaDrag = 0.9f;  // the share of its speed that the ring keeps after a sixtieth of a second

public:
  static constexpr auto Fields = FieldList(
      Field("Height", &CharSelector::_height), Field("Ground", &CharSelector::_ground),
      Field("Apart", &CharSelector::_apart), Field("Back", &CharSelector::_back),
      Field("MaxScale", &CharSelector::_maxScale), Field("CameraAngle", &CharSelector::_cameraAngle),
      Field("InertiaDrag", &CharSelector::_inertiaDrag));
};

}  // namespace Skelder
