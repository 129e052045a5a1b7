#pragma once

#include <cstdint>
#include <optional>

#include "engine/SceneObject.h"
#include "engine/view/Matrix.h"
#include "engine/view/PictureBackend.h"

namespace Skelder {

// A texture that a camera draws into, and that materials and the canvas can show. Ends with its last owner.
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

// Looks along its object's forward axis, at the window or into a texture. The main camera's object bears the
// tag "MainCamera".
class Camera final : public Component {
public:
  float FieldOfView = 60;      // vertical, in degrees
  float OrthographicSize = 0;  // half the height in world units; 0 is a perspective camera
  float NearPlane = 0.3f, FarPlane = 300;
  Clearing Clear = Clearing::All;
  Color Background{0, 0, 0, 1};
  uint32_t CullingMask = ~0u;  // one bit a layer
  float Depth = 0;             // lower ones draw first
  ScreenArea Area{0, 0, 1, 1};
  RenderTextureRef Target;
  bool ShowsShadows = true;
  // In place of what the values above give.
  std::optional<Matrix4> OwnProjection;
  std::optional<Matrix4> CullingMatrix;  // world to clip, only to judge what is in view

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

  // How much it sees at the distance of that point, from bottom to top, in world units.
  float HeightAt(Vec3 point) const;
  // The part of the world that is in view.
  Frustum Sight() const { return Frustum(CullingMatrix.value_or(Projection() * WorldToCamera())); }
  // Whether a ball in the world shows, at least in part.
  bool Sees(Vec3 center, float radius) const { return Sight().Sees(center, radius); }

  // x and y from the bottom left corner, in pixels or from 0 to 1; z is how far in front of the camera.
  Vec3 WorldToScreen(Vec3 point) const;
  Vec3 WorldToViewport(Vec3 point) const;
  Vec3 ScreenToWorld(Vec3 screenPoint) const;
  WorldRay ScreenToRay(Vec2 screenPoint) const;

  // The point on the ground that it looks at, or some way ahead when it looks at none.
  Vec3 Focus() const;

  // Draws now, whether or not it is enabled.
  void RenderNow();
};

enum class LightKind { Directional, Point };
constexpr auto EnumTable(LightKind) {
  return EnumNames<LightKind>({{"Directional", LightKind::Directional}, {"Point", LightKind::Point}});
}

// The first directional light is the sun, which casts the shadows; without one it stands where it always
// does. Of the point lights the nearest four to what the camera looks at are shown.
class Light final : public Component {
public:
  LightKind Kind = LightKind::Directional;
  Color Tint;
  float Intensity = 1;
  float Range = 5;
  bool CastsShadows = true;
  static constexpr auto Fields = FieldList(
      Field("Kind", &Light::Kind), Field("Color", &Light::Tint), Field("Intensity", &Light::Intensity),
      Field("Range", &Light::Range), Field("CastsShadows", &Light::CastsShadows));
};

}  // namespace Skelder
