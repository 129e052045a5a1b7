#pragma once

#include "engine/Template.h"
#include "engine/view/Renderer.h"

namespace Skelder {

// Sets a value of its renderer, and of no other that shares its material. Templates call it from buttons and
// events:
//   {"Call": "SetMaterialParam.SetFloat", "On": "Body", "With": 0.5}
class SetMaterialParam final : public Component {
public:
  std::string paramName;
  static constexpr auto Fields = FieldList(Field("ParamName", &SetMaterialParam::paramName));

  void SetInt(int32_t value) { SetFloat(static_cast<float>(value)); }
  void SetFloat(float value) { Values().Set(paramName, value); }
  void SetColor(Color value) { Values().Set(paramName, value); }
  void SetVector(Vec4 value) { Values().Set(paramName, value); }
  void SetMatrix(const Matrix4& value) { Values().Set(paramName, value); }
  void SetColorArray(const std::vector<Color>& values) {
    SetVectorArray(std::vector<Vec4>(values.begin(), values.end()));
  }
  void SetFloatArray(const std::vector<float>& values);
  void SetVectorArray(std::vector<Vec4> values) { Values().Set(paramName, std::move(values)); }
  void SetTexture(TextureId texture) { Values().SetTexture(paramName, texture); }
  void SetPicture(const std::string& name);
  // Sets the position of the texture with this name on the surface.
  void SetOffset(Vec2 offset) { Values().SetTextureOffset(paramName, offset); }
  void SetScale(Vec2 scale) { Values().SetTextureScale(paramName, scale); }
  void SetOverrideTag(const std::string& value) { Shown().OwnMaterial().OverrideTags[paramName] = value; }

private:
  Renderer& Shown() const;
  ShaderValues& Values() const { return Shown().OwnValuesWith(paramName); }
};

void AddMaterialActions(ComponentRegistry& registry);

}  // namespace Skelder
