#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Signal.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Pointer.h"
#include "screens/lobby/CharSelectorDragQueue.h"
#include "screens/lobby/CharacterStage.h"

namespace Skelder {

class CharacterRenderer;
struct CharacterObject;

// Characters as they live and move, in the image "CharTexture". A drag turns a character that stands alone.
class Character3dView final : public BoundComponent,
                              public IPointerDown,
                              public IPointerClick,
                              public IDrag,
                              public IFrameObserver {
public:
  struct Setting {
    bool HasStoreAnimation = true;  // it reacts now and then
    bool HasSound = true;
    bool IsFirstSoundDisabled = false;
  };
  // Those that are shown already stay as they are. Several stand side by side, the first in the middle.
  void Setup(const std::vector<const CharacterObject*>& characters, Setting setting);
  void Setup(const CharacterObject& character, Setting setting) { Setup(std::vector{&character}, setting); }
  void Clean();
  // Grey, for one that the player lacks.
  void SetDisabled();
  // Off, they stand still.
  void SetStoreAnimation(bool on);
  // The first, or none
  SceneObject* GetCharObj() const { return _characters.empty() ? nullptr : _characters[0].Model.Get(); }
  void ScaleShadow(float factor);

  Signal<> OnClick;
  std::function<void()> OnPointerDownCallback;
  bool Interactable = true;
  RawImage& CharTexture() const { return *_charTexture; }

  void OnPointerDown(const PointerEvent&) override {
    if (OnPointerDownCallback) OnPointerDownCallback();
  }
  void OnPointerClick(const PointerEvent&) override;
  void OnBeginDrag(const PointerEvent&) override { _isDragging = true; }
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent&) override;
  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;
  void OnDestroy() override { Clean(); }

private:
  struct Shown {
    std::string Key;
    Ref<SceneObject> Model, Shadow;
  };
  void AddCharacter(const CharacterObject& character, float aside, Setting setting);
  void PlaceAnchors();

  Ref<RawImage> _charTexture;
  Ref<RectTransform> _stickerPosition,
      _facePosition;  // follow the heights of the character, where there are any
  Ref<CharacterStage> _stage;
  std::vector<Shown> _characters;
  bool _areAnchorsPlaced = false;

  bool _isDragging = false;
  float _charRotation = 0, _averageDragQueue = 0;  // pixels, and pixels a frame
  CharSelectorDragQueue _dragQueue{3};

  // Set by the template
  float _cameraAngleX = 0, _cameraAngleY = 8;  // degrees
  float _height = 2.6f;                        // what the camera sees, in the world's units
  bool _shadowEnabled = true, _rotationEnabled = true, _customScaleEnabled = true;
  float _rotationDrag = 0.8f;

public:
  static constexpr auto Fields = FieldList(Field("Interactable", &Character3dView::Interactable),
                                           Field("CameraAngleX", &Character3dView::_cameraAngleX),
                                           Field("CameraAngleY", &Character3dView::_cameraAngleY),
                                           Field("Height", &Character3dView::_height),
                                           Field("ShadowEnabled", &Character3dView::_shadowEnabled),
                                           Field("RotationEnabled", &Character3dView::_rotationEnabled),
                                           Field("CustomScaleEnabled", &Character3dView::_customScaleEnabled),
                                           Field("RotationDrag", &Character3dView::_rotationDrag));
};

}  // namespace Skelder
