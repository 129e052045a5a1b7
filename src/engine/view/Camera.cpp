#include "engine/view/Camera.h"

#include <algorithm>

#include "engine/World.h"
#include "engine/view/Stage.h"

namespace Skelder {

Vec2 Camera::PixelSize() const {
  if (Target) {
    return {static_cast<float>(Target->Setup.Width) * Area.Width,
            static_cast<float>(Target->Setup.Height) * Area.Height};
  }
  Stage* stage = GetWorld().FindService<Stage>();
  if (!stage) return {1, 1};
  const ScreenInfo& screen = stage->View().Window().Screen();
  return {static_cast<float>(screen.Width) * Area.Width, static_cast<float>(screen.Height) * Area.Height};
}

float Camera::Aspect() const {
  Vec2 size = PixelSize();
  return size.y > 0 ? size.x / size.y : 1;
}

Matrix4 Camera::WorldToCamera() const {
  const SceneObject& object = GetObject();
  return Matrix4::WorldToCamera(object.Position(), object.Rotation());
}

Matrix4 Camera::Projection() const {
  if (OwnProjection) return *OwnProjection;
  if (OrthographicSize > 0) {
    return Matrix4::Orthographic(OrthographicSize * Aspect(), OrthographicSize, NearPlane, FarPlane);
  }
  return Matrix4::Perspective(FieldOfView, Aspect(), NearPlane, FarPlane);
}

float Camera::HeightAt(Vec3 point) const {
  if (OrthographicSize > 0) return 2 * OrthographicSize;
  float distance = Dot(point - GetObject().Position(), GetObject().Forward());
  return 2 * std::tan(FieldOfView * DegToRad / 2) * std::max(distance, NearPlane);
}

Vec3 Camera::WorldToViewport(Vec3 point) const {
  Vec4 inCamera = WorldToCamera() * Vec4(point, 1);
  Vec4 clip = Projection() * inCamera;
  float w = clip.w != 0 ? clip.w : 1e-6f;
  return {(clip.x / w + 1) / 2, (clip.y / w + 1) / 2, -inCamera.z};
}

Vec3 Camera::WorldToScreen(Vec3 point) const {
  Vec3 viewport = WorldToViewport(point);
  Vec2 size = PixelSize();
  return {(viewport.x + Area.X / Area.Width) * size.x, (viewport.y + Area.Y / Area.Height) * size.y,
          viewport.z};
}

WorldRay Camera::ScreenToRay(Vec2 screenPoint) const {
  Vec2 size = PixelSize();
  float x = (screenPoint.x / size.x - Area.X / Area.Width) * 2 - 1;
  float y = (screenPoint.y / size.y - Area.Y / Area.Height) * 2 - 1;
  Matrix4 toWorld = (Projection() * WorldToCamera()).Inverse();
  auto at = [&](float depth) {
    Vec4 v = toWorld * Vec4(x, y, depth, 1);
    return Vec3{v.x, v.y, v.z} / v.w;
  };
  Vec3 near = at(-1);
  return {near, (at(1) - near).Normalized()};
}

Vec3 Camera::ScreenToWorld(Vec3 screenPoint) const {
  WorldRay ray = ScreenToRay({screenPoint.x, screenPoint.y});
  Vec3 forward = GetObject().Forward();
  float along = Dot(ray.Direction, forward);
  float start = Dot(ray.Origin - GetObject().Position(), forward);
  return ray.Origin + ray.Direction * ((screenPoint.z - start) / (along != 0 ? along : 1));
}

Vec3 Camera::Focus() const {
  constexpr float Farthest = 45, Ahead = 10;
  Vec3 eye = GetObject().Position(), forward = GetObject().Forward();
  float distance = forward.y < -0.05f ? eye.y / -forward.y : Ahead;
  return eye + forward * std::clamp(distance, 0.f, Farthest);
}

void Camera::RenderNow() {
  GetWorld().Service<Stage>().Render(*this);
}

}  // namespace Skelder
