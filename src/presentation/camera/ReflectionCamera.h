#pragma once

#include "engine/view/Camera.h"

namespace Skelder {

// Draws what a horizontal plane reflects of a camera's view, as the texture "_reflectionLight" for all
// shaders. While it is disabled, the texture is transparent.
class ReflectionCamera final : public Component, public ILateFrameObserver {
public:
  int32_t downscale = 2;  // the window's size is divided by this

  void OnLateFrame() override;

  // Returns the same projection with `clipPlane` as its near plane. The plane is in camera space.
  static Matrix4 CreateObliqueProjectionMatrix(Matrix4 projection, Vec4 clipPlane);

protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;

private:
  void ValidateRT();

  Ref<Camera> _cameraToReflect, _reflectionCamera;
  float _reflectionPlane = 0;
  RenderTextureRef _reflectionRT;
  TextureId _solidColorTexture = 0;

public:
  static constexpr auto Fields = FieldList(Field("CameraToReflect", &ReflectionCamera::_cameraToReflect),
                                           Field("ReflectionCamera", &ReflectionCamera::_reflectionCamera),
                                           Field("ReflectionPlane", &ReflectionCamera::_reflectionPlane),
                                           Field("Downscale", &ReflectionCamera::downscale));
};

// Returns the matrix of a view that is a fifth wider than the camera's.
Matrix4 ComputeWiderCullingMatrix(const Camera& camera);

// Lets its camera also draw things that stand just outside the view and reach into it.
class LayerCamera final : public Component, public ILateFrameObserver {
public:
  void OnLateFrame() override {
    if (auto* camera = Get<Camera>()) camera->CullingMatrix = ComputeWiderCullingMatrix(*camera);
  }
};

}  // namespace Skelder
