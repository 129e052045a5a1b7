#include "presentation/SetMaterialParam.h"

#include "engine/World.h"
#include "engine/view/Stage.h"

namespace Skelder {

Material& SetMaterialParam::Own() const {
  if (auto* renderer = Get<Renderer>()) return renderer->OwnMaterial();
  throw MissingObject(GetObject().Name + ": SetMaterialParam needs a renderer beside it");
}

void SetMaterialParam::SetFloatArray(const std::vector<float>& values) {
  auto at = [&](size_t i) { return i < values.size() ? values[i] : 0; };
  std::vector<Vec4> rows;  // four a row, as shaders read them
  for (size_t i = 0; i < values.size(); i += 4) rows.push_back({at(i), at(i + 1), at(i + 2), at(i + 3)});
  SetVectorArray(std::move(rows));
}

namespace {
template <class T>
void AddSetter(ComponentRegistry& registry, const char* name, void (*set)(SetMaterialParam&, T)) {
  registry.AddAction(std::string("SetMaterialParam.") + name,
                     [set](SceneObject& target, const JsonValue& value) {
                       auto* setter = target.Get<SetMaterialParam>();
                       if (!setter) value.Fail("an object with a SetMaterialParam");
                       set(*setter, ReadJson<T>(value));
                     });
}
}  // namespace

void AddMaterialActions(ComponentRegistry& registry) {
  using Setter = SetMaterialParam;
  AddSetter<int32_t>(registry, "SetInt", [](Setter& setter, int32_t value) { setter.SetInt(value); });
  AddSetter<float>(registry, "SetFloat", [](Setter& setter, float value) { setter.SetFloat(value); });
  AddSetter<Color>(registry, "SetColor", [](Setter& setter, Color value) { setter.SetColor(value); });
  AddSetter<Vec2>(registry, "SetOffset", [](Setter& setter, Vec2 value) { setter.SetOffset(value); });
  AddSetter<Vec2>(registry, "SetScale", [](Setter& setter, Vec2 value) { setter.SetScale(value); });
  AddSetter<std::string>(registry, "SetTexture", [](Setter& setter, std::string picture) {
    setter.SetTexture(setter.GetWorld().Service<Stage>().Textures.Get(picture).Id);
  });
}

}  // namespace Skelder
