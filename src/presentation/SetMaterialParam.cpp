/*
 * Lets templates change one named shader value of the renderer on the same object. The setters all
 * reach that renderer through Shown and use paramName as the key, while AddMaterialActions gives
 * them the names by which templates call them.
 */
#include "presentation/SetMaterialParam.h"

#include "engine/CodeNeeds.h"
#include "engine/Names.h"
#include "engine/TemplateCall.h"
#include "engine/World.h"
#include "engine/view/Stage.h"

namespace Skelder {

const Needs<SetMaterialParam, Renderer> needs;

// Throws with the object's name instead of returning null, so the setters need no check of their
// own.
Renderer& SetMaterialParam::Shown() const {
  if (auto* renderer = Get<Renderer>()) return *renderer;
  throw MissingObject(GetObject().Name + ": SetMaterialParam needs a renderer beside it");
}

void SetMaterialParam::SetPicture(const std::string& name) {
  SetTexture(GetWorld().Service<Stage>().Textures.Get(name).Id);
}

void SetMaterialParam::SetFloatArray(const std::vector<float>& values) {
  // Fills up the last row with zeros: 1, 2, 3, 4, 5 become (1, 2, 3, 4) and (5, 0, 0, 0). An empty
  // list gives no rows.
  auto at = [&](size_t i) { return i < values.size() ? values[i] : 0; };
  std::vector<Vec4> rows;  // four values in each row, as shaders read them
  for (size_t i = 0; i < values.size(); i += 4) rows.push_back({at(i), at(i + 1), at(i + 2), at(i + 3)});
  SetVectorArray(std::move(rows));
}

void AddMaterialActions(ComponentRegistry& registry) {
  using Setter = SetMaterialParam;
  AddCall(registry, "SetMaterialParam.SetInt", &Setter::SetInt);
  AddCall(registry, "SetMaterialParam.SetFloat", &Setter::SetFloat);
  AddCall(registry, "SetMaterialParam.SetFloatArray", &Setter::SetFloatArray);
  AddCall(registry, "SetMaterialParam.SetColor", &Setter::SetColor);
  AddCall(registry, "SetMaterialParam.SetColorArray", &Setter::SetColorArray);
  AddCall(registry, "SetMaterialParam.SetVector", &Setter::SetVector);
  AddCall(registry, "SetMaterialParam.SetVectorArray", &Setter::SetVectorArray);
  AddCall(registry, "SetMaterialParam.SetMatrix", &Setter::SetMatrix);
  AddCall(registry, "SetMaterialParam.SetOffset", &Setter::SetOffset);
  AddCall(registry, "SetMaterialParam.SetScale", &Setter::SetScale);
  // Templates give the name of a picture and not a texture's id, so this call leads to SetPicture.
  AddCallOf<Setter, PictureName>(registry, "SetMaterialParam.SetTexture", &Setter::SetPicture);
  AddCall(registry, "SetMaterialParam.SetOverrideTag", &Setter::SetOverrideTag);
}

}  // namespace Skelder
