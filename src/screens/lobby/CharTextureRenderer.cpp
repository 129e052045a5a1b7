#include "screens/lobby/CharTextureRenderer.h"

#include <algorithm>

#include "core/CharactersConfigObject.h"
#include "engine/World.h"
#include "engine/view/Model.h"
#include "presentation/players/CharacterRenderer.h"

namespace Skelder {

void CharTextureRenderer::Setup(const CharacterObject& character, SceneObject& view, bool disableFirstSound) {
  if (!_stage) _stage = &CharacterStage::Make(*_charTexture);
  _stage->Clear();
  _stage->LookAt({0, _height * 0.45f, 0}, _height, 8);
  _charTexture->GetObject().SetActive(true);
  _model = &_stage->Put(character.RendererPrefab);
  if (auto* renderer = _model->Get<CharacterRenderer>()) {
    _model->SetLocalScale(Vec3{1, 1, 1} * renderer->ChestScale);
    renderer->Setup(&character, &view, disableFirstSound);
    renderer->PlayCharStore();
  }
}

float CharTextureRenderer::CalculateTopBlankSpaceLeftByTheModel() const {
  const auto* body = _model ? _model->Get<ModelRenderer>() : nullptr;
  const Mesh* shape = body ? body->Shape() : nullptr;
  if (!shape || shape->Vertices.empty()) return 0;
  const Matrix4 toImage = _stage->Camera().Projection() * _stage->Camera().WorldToCamera() * body->World();
  float top = -1;  // from -1 to 1 in the image
  for (const MeshVertex& vertex : shape->Vertices) {
    const Vec4 point = toImage * Vec4(vertex.Position, 1);
    top = std::max(top, point.y / point.w);
  }
  return std::max(0.f, (1 - top) / 2) * _charTexture->Get<RectTransform>()->Size().y;
}

void CharTextureRenderer::OnDestroy() {
  if (_stage) GetWorld().Destroy(&_stage->GetObject());
}

}  // namespace Skelder
