#pragma once

#include "engine/SceneObject.h"
#include "engine/Signal.h"
#include "engine/Template.h"
#include "engine/view/Material.h"

namespace Skelder {

class PreferredCamera;

// Sets light, shadows and reflections, as far as the scene and the level of graphics quality allow. The menus
// get their own light back when the match ends.
class LightingSettings final : public Component {
public:
  // Adds IncreaseQuality and DecreaseQuality. The new level is stored.
  static void AddCalls(ComponentRegistry& registry);

protected:
  void OnEnable() override;
  void Start() override { EnableFeatures(); }
  void OnDisable() override;

private:
  void EnableFeatures();
  void EnablePreferredFeature(PreferredCamera* camera, const std::string& pass, const std::string& keyword,
                              int32_t downscale);
  void DisablePreferredFeature(PreferredCamera* camera, const std::string& pass, const std::string& keyword);
  void UploadShadowSettings() const;

  Connection _qualityChanged;
  ShaderValues _lightBefore;
  std::set<std::string> _keywordsBefore;
  bool _allowEnvironmentLighting = false, _allowShadow = false;
  float _shadowIntensity = 0.3f, _shadowHeight = 2.5f, _characterShadowMultiplier = 1.2f;
  // In degrees: around the vertical axis, and from straight above
  float _shadowDirectionPhi = 220, _shadowDirectionTheta = 36;
  float _ambientOcclusionHeight = 0.5f, _ambientOcclusionIntensity = 0.2f;

public:
  static constexpr auto Fields =
      FieldList(Field("AllowEnvironmentLighting", &LightingSettings::_allowEnvironmentLighting),
                Field("AllowShadow", &LightingSettings::_allowShadow),
                Field("ShadowIntensity", &LightingSettings::_shadowIntensity),
                Field("ShadowDirectionPhi", &LightingSettings::_shadowDirectionPhi),
                Field("ShadowDirectionTheta", &LightingSettings::_shadowDirectionTheta),
                Field("ShadowHeight", &LightingSettings::_shadowHeight),
                Field("AmbientOcclusionHeight", &LightingSettings::_ambientOcclusionHeight),
                Field("CharacterShadowMultiplier", &LightingSettings::_characterShadowMultiplier),
                Field("AmbientOcclusionIntensity", &LightingSettings::_ambientOcclusionIntensity));
};

}  // namespace Skelder
