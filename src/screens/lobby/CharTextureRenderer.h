#pragma once

#include "engine/canvas/Elements.h"
#include "screens/lobby/CharacterStage.h"

namespace Skelder {

struct CharacterObject;

// Shows a character from a chest, which doesn't react to touches, in the image "CharTexture".
class CharTextureRenderer final : public BoundComponent {
public:
  // Its voice comes from `view`.
  void Setup(const CharacterObject& character, SceneObject& view, bool disableFirstSound);
  // Returns the model, or null before the first Setup.
  SceneObject* Model() const { return _model.Get(); }
  // Returns how many canvas units of the image are empty above the model.
  float CalculateTopBlankSpaceLeftByTheModel() const;

protected:
  void Bind(Elements& elements) override { elements.Find("CharTexture", _charTexture); }
  void OnDestroy() override;

private:
  Ref<RawImage> _charTexture;
  Ref<CharacterStage> _stage;
  Ref<SceneObject> _model;

  float _height = 2.6f;  // the visible height, in units of the world

public:
  static constexpr auto Fields = FieldList(Field("Height", &CharTextureRenderer::_height));
};

}  // namespace Skelder
