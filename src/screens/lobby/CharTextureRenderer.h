#pragma once

#include <optional>

#include "engine/canvas/Elements.h"
#include "screens/lobby/CharacterStage.h"

namespace Skelder {

struct CharacterObject;

// One character that nobody turns or taps, in the image "CharTexture".
class CharTextureRenderer final : public BoundComponent {
public:
  // It speaks from the view's object.
  void Setup(const CharacterObject& character, std::optional<Vec3> modelScale, SceneObject& view,
             bool disableFirstSound);
  // What stands in the image now; null before the first Setup.
  SceneObject* Model() const { return _model.Get(); }
  // How much of the image is empty above the model's highest point, in canvas units.
  float CalculateTopBlankSpaceLeftByTheModel() const;

protected:
  void Bind(Elements& elements) override { elements.Find("CharTexture", _charTexture); }
  void OnDestroy() override;

private:
  Ref<RawImage> _charTexture;
  Ref<CharacterStage> _stage;
  Ref<SceneObject> _model;

  float _height = 2.6f;  // what the camera sees, in the world's units

public:
  static constexpr auto Fields = FieldList(Field("Height", &CharTextureRenderer::_height));
};

}  // namespace Skelder
