#include "presentation/camera/LightingSettings.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/AssetBundleLibrary.h"
#include "engine/World.h"
#include "engine/view/Stage.h"
#include "presentation/PrepareShaders.h"
#include "presentation/QualityManager.h"
#include "presentation/ShaderConstants.h"
#include "presentation/camera/PreferredCamera.h"
#include "presentation/camera/ReflectionCamera.h"

namespace Skelder {

namespace {
constexpr std::array Keywords{"SHADOW", "LIGHTING"};
constexpr std::array LightValues{ShaderConstants::LightDirection, ShaderConstants::ShadowIntensity,
                                 ShaderConstants::AmbientOcclusionIntensity, ShaderConstants::ShadowHeight,
                                 ShaderConstants::CharacterShadowMultiplier};
}  // namespace

void LightingSettings::OnEnable() {
  if (const Stage* stage = GetWorld().FindService<Stage>()) {
    _lightBefore = stage->Globals;
    _keywordsBefore.clear();
    for (const char* keyword : Keywords)
      if (stage->HasKeyword(keyword)) _keywordsBefore.insert(keyword);
  }
  if (auto* manager = GetWorld().FindService<QualityManager>())
    _qualityChanged = manager->OnQualityChanged.Connect([this] { EnableFeatures(); });
}

void LightingSettings::OnDisable() {
  _qualityChanged = {};
  Stage* stage = GetWorld().FindService<Stage>();
  if (!stage) return;
  for (const ShaderProperty& value : LightValues) stage->Globals.Set(value, _lightBefore.Vector(value));
  for (const char* keyword : Keywords) stage->SetKeywordEnabled(keyword, _keywordsBefore.contains(keyword));
}

// They can be called on any object, because buttons aren't in the template of the camera.
void LightingSettings::AddCalls(ComponentRegistry& registry) {
  auto add = [&](const char* name, bool (QualityManager::*change)(bool save)) {
    registry.AddAction(name, [change](SceneObject& object, const JsonValue&) {
      return [change, &world = object.GetWorld()] { (world.Service<QualityManager>().*change)(true); };
    });
  };
  add("LightingSettings.IncreaseQuality", &QualityManager::IncreaseQuality);
  add("LightingSettings.DecreaseQuality", &QualityManager::DecreaseQuality);
}

void LightingSettings::EnableFeatures() {
  const auto* manager = GetWorld().FindService<QualityManager>();
  const Camera* mainCamera = Stage::MainCameraOf(GetWorld());
  if (!mainCamera || !manager) return;
  const Quality& quality = manager->Quality();
  const int32_t downscale = quality.Has("Downscale") ? 2 : 1;

  if (auto* reflection = mainCamera->GetObject().GetInChildren<ReflectionCamera>()) {
    reflection->downscale = downscale;
    reflection->SetEnabled(quality.Has("Reflection"));
  }
  auto* camera = mainCamera->Get<PreferredCamera>();
  constexpr int32_t lightingDownscale = 4;
  if (camera && _allowEnvironmentLighting && quality.Has("Lighting")) {
    EnablePreferredFeature(camera, "Lighting", "LIGHTING", lightingDownscale);
  } else {
    DisablePreferredFeature(camera, "Lighting", "LIGHTING");
  }
  if (camera && _allowShadow && quality.Has("Shadow")) {
    EnablePreferredFeature(camera, "Shadow", "SHADOW", downscale);
    UploadShadowSettings();
  } else {
    DisablePreferredFeature(camera, "Shadow", "SHADOW");
  }
  auto& stage = GetWorld().Service<Stage>();
  std::vector<std::string> materials;
  for (const std::string& file : AssetBundleLibrary::OpenLocalBundle()->List("materials"))
    materials.push_back(file.substr(0, file.rfind('.')));
  // The new features use other shaders.
  PrepareShaders(stage, materials, stage.Quality.Samples);
}

void LightingSettings::EnablePreferredFeature(PreferredCamera* camera, const std::string& pass,
                                              const std::string& keyword, int32_t downscale) {
  GetWorld().Service<Stage>().SetKeywordEnabled(keyword, true);
  for (PreferredPassSettings& settings : camera->settings.Passes)
    if (settings.name == pass) settings.downscale = downscale;
  std::erase(camera->DisabledPasses, pass);
}

void LightingSettings::DisablePreferredFeature(PreferredCamera* camera, const std::string& pass,
                                               const std::string& keyword) {
  GetWorld().Service<Stage>().SetKeywordEnabled(keyword, false);
  if (camera && std::ranges::find(camera->DisabledPasses, pass) == camera->DisabledPasses.end())
    camera->DisabledPasses.push_back(pass);
}

void LightingSettings::UploadShadowSettings() const {
  const float phi = _shadowDirectionPhi * DegToRad, theta = _shadowDirectionTheta * DegToRad;
  ShaderValues& globals = GetWorld().Service<Stage>().Globals;
  globals.Set(ShaderConstants::LightDirection,
              Vec4(std::cos(phi) * std::sin(theta), std::cos(theta), std::sin(phi) * std::sin(theta), 0));
  globals.Set(ShaderConstants::ShadowIntensity, _shadowIntensity);
  globals.Set(ShaderConstants::AmbientOcclusionIntensity, _ambientOcclusionIntensity);
  globals.Set(ShaderConstants::ShadowHeight, Vec4(_shadowHeight, _ambientOcclusionHeight, 0, 0));
  globals.Set(ShaderConstants::CharacterShadowMultiplier, _characterShadowMultiplier);
}

}  // namespace Skelder
