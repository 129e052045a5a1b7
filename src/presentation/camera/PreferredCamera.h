#pragma once

#include <string>
#include <vector>

#include "engine/view/Camera.h"

namespace Skelder {

// By how much a pass is larger than the picture on each side, in percent of its size.
struct BufferPadding {
  float left = 0, right = 0, top = 0, bottom = 0;
  static constexpr auto Fields =
      FieldList(Field("Left", &BufferPadding::left), Field("Right", &BufferPadding::right),
                Field("Top", &BufferPadding::top), Field("Bottom", &BufferPadding::bottom));

  // in whole pixels
  int ComputeLeftPadding(int width) const { return Part(left, width); }
  int ComputeRightPadding(int width) const { return Part(right, width); }
  int ComputeTopPadding(int height) const { return Part(top, height); }
  int ComputeBottomPadding(int height) const { return Part(bottom, height); }

private:
  static int Part(float percent, int size);
};

struct PreferredPassSettings {
  std::string name = "Default";
  int32_t downscale = 1, antialiasing = 1;
  Color clearColor{0, 0, 0, 1};
  uint32_t cullingMask = 0;
  bool isSmooth = false;  // whether the buffer is smoothed when it is enlarged
  BufferPadding padding;
  static constexpr auto Fields = FieldList(
      Field("Name", &PreferredPassSettings::name), Field("Downscale", &PreferredPassSettings::downscale),
      Field("Antialiasing", &PreferredPassSettings::antialiasing),
      Field("ClearColor", &PreferredPassSettings::clearColor),
      Field("CullingMask", &PreferredPassSettings::cullingMask),
      Field("Smooth", &PreferredPassSettings::isSmooth), Field("Padding", &PreferredPassSettings::padding));
};

struct PreferredRenderSettings {
  std::vector<PreferredPassSettings> Passes{PreferredPassSettings{}};
  static constexpr auto Fields = FieldList(Field("Passes", &PreferredRenderSettings::Passes));
};

enum class PreferredMode {
  SingleCamera,    // the main camera draws all passes, even those that are switched off
  MultipleCameras  // each pass has its own camera
};
constexpr auto EnumTable(PreferredMode) {
  return EnumNames<PreferredMode>(
      {{"SingleCamera", PreferredMode::SingleCamera}, {"MultipleCameras", PreferredMode::MultipleCameras}});
}

// The position of a pass in its buffer, for a picture of a certain size.
struct PassBuffer {
  PassBuffer(const PreferredPassSettings& pass, int width, int height);
  int Width, Height;
  Vec4 UVTransform;  // buffer = screen * xy + zw, both from 0 to 1, beginning at the bottom left
};

// Draws additional pictures of the main camera's view for shaders. Each picture has only certain layers.
// Shaders find pass i as "_preferredPassBuffer<i>", and its PassBuffer::UVTransform as
// "_preferredPassBuffer<i>_ST".
class PreferredCamera final : public Component, public ILateFrameObserver {
public:
  PreferredRenderSettings settings;
  PreferredMode mode = PreferredMode::SingleCamera;
  std::vector<std::string> DisabledPasses;
  static constexpr auto Fields =
      FieldList(Field("Settings", &PreferredCamera::settings), Field("Mode", &PreferredCamera::mode));

  void OnLateFrame() override;

protected:
  void Start() override;
  void OnDestroy() override;

private:
  void RefreshBuffers(const Camera& mainCamera);
  void RenderWithMainCamera(Camera& mainCamera);
  void PrepareAuxiliaryCameras(const Camera& mainCamera);
  size_t PassCount() const;

  std::vector<RenderTextureRef> _passRTs;
  std::vector<Ref<Camera>> _auxiliaryCameras;
};

}  // namespace Skelder
