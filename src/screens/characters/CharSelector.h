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

// The ring of all characters in the image "CharTexture". A drag or a tap turns it; the character that stops
// in the middle comes to life.
class CharSelector final : public BoundComponent, public IPointerClick, public IDrag, public IFrameObserver {
public:
  using StateOf = std::function<CharState(const CharacterObject&)>;

  // Once, with the characters in their order from right to left. `OnCharChange` hears of the one in the
  // middle in this call.
  void Setup(const std::string& currentCharId, const std::vector<const CharacterObject*>& characters,
             const StateOf& stateOf);
  void SetupCharsStateUI(const StateOf& stateOf);
  // Lets them all fall silent, when their screen goes.
  void StopSounds();

  // One comes into the middle, or passes it.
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
  // Canvas units from the middle of the picture as places on the ring
  float InPlaces(float pixels) const;

  Ref<RawImage> _charTexture;
  Ref<CharacterStage> _stage;
  std::vector<SelectableChar> _selectableChars;
  std::optional<CharacterRing> _ring;
  size_t _selectedCharIndex = 0;
  std::optional<size_t> _playing;  // the character that has come to life

  // Set by the template, in the world's units
  float _height = 4.9f;  // what the camera sees
  float _ground = 0.2f;  // where they stand, as a share of the picture from below
  float _apart = 2.4f;
  float _back = 1.5f;  // by how much the others stand behind the one in the middle
  float _maxScale = 1.45f;
  float _cameraAngle = 12;  // degrees

public:
  static constexpr auto Fields = FieldList(
      Field("Height", &CharSelector::_height), Field("Ground", &CharSelector::_ground),
      Field("Apart", &CharSelector::_apart), Field("Back", &CharSelector::_back),
      Field("MaxScale", &CharSelector::_maxScale), Field("CameraAngle", &CharSelector::_cameraAngle));
};

}  // namespace Skelder
