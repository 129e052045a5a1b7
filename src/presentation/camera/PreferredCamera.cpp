#include "presentation/camera/PreferredCamera.h"

#include <algorithm>

#include "engine/Numbers.h"
#include "engine/World.h"
#include "engine/view/Stage.h"
#include "presentation/camera/ReflectionCamera.h"

namespace Skelder {

namespace {

void ShowOnly(Camera& camera, const PreferredPassSettings& pass, const RenderTextureRef& buffer) {
  camera.CullingMask = pass.cullingMask;
  camera.Background = pass.clearColor;
  camera.Clear = Clearing::All;
  camera.Target = buffer;
  camera.ShowsShadows = false;
}

std::string BufferName(size_t pass) {
  return "_preferredPassBuffer" + std::to_string(pass);
}

}  // namespace

int BufferPadding::Part(float percent, int size) {
  return Truncate(percent * static_cast<float>(size) / 100);
}

PassBuffer::PassBuffer(const PreferredPassSettings& pass, int width, int height) {
  const int left = pass.padding.ComputeLeftPadding(width), bottom = pass.padding.ComputeBottomPadding(height);
  const int downscale = std::max(pass.downscale, 1);
  Width = (left + pass.padding.ComputeRightPadding(width) + width) / downscale;
  Height = (pass.padding.ComputeTopPadding(height) + bottom + height) / downscale;
  const float fullWidth = static_cast<float>(Width * downscale),
              fullHeight = static_cast<float>(Height * downscale);
  UVTransform = {static_cast<float>(width) / fullWidth, static_cast<float>(height) / fullHeight,
                 static_cast<float>(left) / fullWidth, static_cast<float>(bottom) / fullHeight};
}

size_t PreferredCamera::PassCount() const {
  constexpr size_t most = 8;
  return std::min(settings.Passes.size(), most);
}

void PreferredCamera::Start() {
  if (mode != PreferredMode::MultipleCameras) return;
  for (size_t i = 0; i < PassCount(); i++) {
    SceneObject& object =
        GetWorld().Create("Camera (for " + settings.Passes[i].name + " pass)", &GetObject());
    _auxiliaryCameras.push_back(&object.Add<Camera>());
    _auxiliaryCameras.back()->SetEnabled(false);
  }
}

void PreferredCamera::OnDestroy() {
  for (const Ref<Camera>& camera : _auxiliaryCameras)
    if (camera) camera->Target = nullptr;
  // A missing buffer would read as white, so tell the shaders that there is none.
  if (auto* stage = GetWorld().FindService<Stage>())
    for (size_t i = 0; i < _passRTs.size(); i++) stage->Globals.Set(BufferName(i) + "_ST", Vec4());
}

void PreferredCamera::OnLateFrame() {
  auto* mainCamera = Get<Camera>();
  if (!mainCamera || !GetWorld().FindService<Stage>()) return;
  RefreshBuffers(*mainCamera);
  if (mode == PreferredMode::SingleCamera) {
    RenderWithMainCamera(*mainCamera);
  } else {
    PrepareAuxiliaryCameras(*mainCamera);
  }
}

void PreferredCamera::RefreshBuffers(const Camera& mainCamera) {
  Stage& stage = GetWorld().Service<Stage>();
  const Vec2 size = mainCamera.PixelSize();
  _passRTs.resize(PassCount());
  for (size_t i = 0; i < _passRTs.size(); i++) {
    const PreferredPassSettings& pass = settings.Passes[i];
    const PassBuffer buffer(pass, Truncate(size.x), Truncate(size.y));
    const TargetSetup wanted{buffer.Width, buffer.Height, pass.isSmooth, pass.antialiasing};
    if (!_passRTs[i] || _passRTs[i]->Setup != wanted) _passRTs[i] = stage.MakeTexture(wanted);
    stage.Globals.SetTexture(BufferName(i), _passRTs[i]->Id);
    stage.Globals.Set(BufferName(i) + "_ST", buffer.UVTransform);
  }
}

void PreferredCamera::RenderWithMainCamera(Camera& mainCamera) {
  const uint32_t cullingMask = mainCamera.CullingMask;
  const Color background = mainCamera.Background;
  const Clearing clear = mainCamera.Clear;
  const RenderTextureRef target = mainCamera.Target;
  const bool showsShadows = mainCamera.ShowsShadows;
  const auto ownProjection = mainCamera.OwnProjection;
  mainCamera.OwnProjection = mainCamera.Projection();
  for (size_t i = 0; i < _passRTs.size(); i++) {
    ShowOnly(mainCamera, settings.Passes[i], _passRTs[i]);
    mainCamera.RenderNow();
  }
  mainCamera.CullingMask = cullingMask;
  mainCamera.Background = background;
  mainCamera.Clear = clear;
  mainCamera.Target = target;
  mainCamera.ShowsShadows = showsShadows;
  mainCamera.OwnProjection = ownProjection;
}

void PreferredCamera::PrepareAuxiliaryCameras(const Camera& mainCamera) {
  for (size_t i = 0; i < _auxiliaryCameras.size() && i < _passRTs.size(); i++) {
    if (!_auxiliaryCameras[i]) continue;
    Camera& camera = *_auxiliaryCameras[i];
    const PreferredPassSettings& pass = settings.Passes[i];
    const bool isOn = std::ranges::find(DisabledPasses, pass.name) == DisabledPasses.end();
    camera.SetEnabled(isOn && mainCamera.IsEnabled());
    if (!isOn) continue;
    ShowOnly(camera, pass, _passRTs[i]);
    camera.FieldOfView = mainCamera.FieldOfView;
    camera.NearPlane = mainCamera.NearPlane;
    camera.FarPlane = mainCamera.FarPlane;
    camera.OrthographicSize = mainCamera.OrthographicSize;
    camera.Depth = -10 - static_cast<float>(i);
    camera.CullingMatrix = ComputeWiderCullingMatrix(mainCamera);
    camera.OwnProjection = mainCamera.Projection();
  }
}

}  // namespace Skelder
