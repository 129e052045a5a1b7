#pragma once

#include <cstdint>
#include <optional>

#include "engine/SceneObject.h"
#include "engine/view/Matrix.h"
#include "engine/view/PictureBackend.h"

namespace Skelder {

// A texture into which a camera draws, and which materials and the canvas can show. It exists as long as
// somebody uses it.
class RenderTexture {
public:
  RenderTexture(IPictureBackend& backend, const TargetSetup& setup)
      : Setup(setup), Id(backend.MakeTarget(setup)), _backend(backend) {}
  ~RenderTexture() { _backend.DropTarget(Id); }
  RenderTexture(const RenderTexture&) = delete;

  const TargetSetup Setup;
  const TextureId Id;

private:
  IPictureBackend& _backend;
};
using RenderTextureRef = std::shared_ptr<RenderTexture>;

struct WorldRay {
  Vec3 Origin, Direction;
};

// Looks along its object's forward axis, and draws into the window or a texture. The object of the main
// camera has the tag "MainCamera".
class Camera final : public Component {
public:
  float FieldOfView = 60;      // vertical, in degrees
  float OrthographicSize = 0;  // half of the visible height in units; 0 means a perspective camera
  float NearPlane = 0.3f, FarPlane = 300;
  Clearing Clear = Clearing::All;
  Color Background{0, 0, 0, 1};
  uint32_t CullingMask = ~0u;  // a bit for each layer
  float Depth = 0;             // cameras with a lower value draw first
  ScreenArea Area{0, 0, 1, 1};
  RenderTextureRef Target;
  bool ShowsShadows = true;
  bool ShowsLamps = true;  // whether point lights, fires and blasts light up what it sees
  // Replaces the projection that results from the values above.
  std::optional<Matrix4> OwnProjection;
  std::optional<Matrix4> CullingMatrix;  // world to clip space; only decides what is visible

  static constexpr auto Fields =
      FieldList(Field("FieldOfView", &Camera::FieldOfView),
                Field("OrthographicSize", &Camera::OrthographicSize), Field("NearPlane", &Camera::NearPlane),
                Field("FarPlane", &Camera::FarPlane), Field("Clear", &Camera::Clear),
                Field("Background", &Camera::Background), Field("CullingMask", &Camera::CullingMask),
                Field("Depth", &Camera::Depth), Field("ShowsShadows", &Camera::ShowsShadows));

  Vec2 PixelSize() const;
  float Aspect() const;
  Matrix4 WorldToCamera() const;
  Matrix4 Projection() const;

  // Returns the height of the visible area at the distance of this point, in units.
  float HeightAt(Vec3 point) const;
  // The visible part of the world.
  Frustum Sight() const { return Frustum(CullingMatrix.value_or(Projection() * WorldToCamera())); }
  // Returns true if at least a part of a ball is visible.
  bool Sees(Vec3 center, float radius) const { return Sight().Sees(center, radius); }

  // x and y start at the bottom left corner, in pixels or from 0 to 1. z is the distance in front of the
  // camera.
  Vec3 WorldToScreen(Vec3 point) const;
  Vec3 WorldToViewport(Vec3 point) const;
  Vec3 ScreenToWorld(Vec3 screenPoint) const;
  WorldRay ScreenToRay(Vec2 screenPoint) const;

  // Returns the point on the ground at which the camera looks. If there is none, returns a point in front of
  // it.
  Vec3 Focus() const;

  // Draws at once, even if the camera is disabled.
  void RenderNow();
};

enum class LightKind { Directional, Point };
constexpr auto EnumTable(LightKind) {
  return EnumNames<LightKind>({{"Directional", LightKind::Directional}, {"Point", LightKind::Point}});
}

// The first directional light is the sun, which casts shadows. Without one, the sun has a standard direction.
// Of the point lights, only the four nearest to the camera's focus are drawn.
class Light final : public Component {
public:
  LightKind Kind = LightKind::Directional;
  Color Tint;
  float Intensity = 1;
  float Range = 5;
  bool CastsShadows = true;
  float Opacity = 1;  // of the thing that shines, set by code
  static constexpr auto Fields = FieldList(
      Field("Kind", &Light::Kind), Field("Color", &Light::Tint), Field("Intensity", &Light::Intensity),
      Field("Range", &Light::Range), Field("CastsShadows", &Light::CastsShadows));
};

}  // namespace Skelder
