#include "engine/canvas/Canvas.h"

#include <algorithm>

#include "engine/canvas/CanvasSystem.h"
#include "engine/canvas/Layout.h"

namespace Skelder {

namespace {
constexpr float CameraDistance = 10;  // the distance between the camera and the canvases
Vec2 ScreenSize(World& world) {
  auto* system = world.FindService<CanvasSystem>();
  if (!system) return {Canvas::DesignWidth, Canvas::DesignHeight};
  return {static_cast<float>(system->Screen().Width), static_cast<float>(system->Screen().Height)};
}
}  // namespace

float CanvasScale(float width, float height) {
  return Canvas::DesignHeight * width > Canvas::DesignWidth * height ? height / Canvas::DesignHeight
                                                                     : width / Canvas::DesignWidth;
}

Vec3 CanvasCamera::WorldToViewport(Vec3 point) const {
  Vec2 size = ScreenSize(GetWorld());
  float height = OrthographicSize * 2, width = height * size.x / std::max(1.f, size.y);
  return {point.x / width + 0.5f, point.y / height + 0.5f, point.z + CameraDistance};
}
Vec3 CanvasCamera::ViewportToWorld(Vec3 point) const {
  Vec2 size = ScreenSize(GetWorld());
  float height = OrthographicSize * 2, width = height * size.x / std::max(1.f, size.y);
  return {(point.x - 0.5f) * width, (point.y - 0.5f) * height, point.z - CameraDistance};
}
Vec3 CanvasCamera::WorldToScreen(Vec3 point) const {
  Vec2 size = ScreenSize(GetWorld());
  Vec3 share = WorldToViewport(point);
  return {share.x * size.x, share.y * size.y, share.z};
}
Vec3 CanvasCamera::ScreenToWorld(Vec3 point) const {
  Vec2 size = ScreenSize(GetWorld());
  return ViewportToWorld({point.x / std::max(1.f, size.x), point.y / std::max(1.f, size.y), point.z});
}

void Canvas::FitToScreen() {
  if (!_camera) _camera = &GetObject().GetOrAdd<CanvasCamera>();
  auto& rect = GetObject().GetOrAdd<RectTransform>();
  Vec2 screen = ScreenSize(GetWorld());
  if (screen.x <= 0 || screen.y <= 0) return;
  Vec2 size = screen / CanvasScale(screen.x, screen.y);
  if (rect.Size() != size) rect.SetSize(size);
  float scale = CanvasCamera::OrthographicSize * 2 / size.y;
  GetObject().SetLocalScale({scale, scale, scale});
}

void Canvas::LayOut() {
  FitToScreen();
  constexpr int MostRounds = 5;  // each round can change sizes that the next one needs
  for (int round = 0; round < MostRounds && LayOutBelow(GetObject()); round++) {
  }
}

Vec2 ToLocal(const RectTransform& rect, Vec2 screenPosition) {
  for (SceneObject* at = &rect.GetObject(); at; at = at->Parent()) {
    auto* canvas = at->Get<Canvas>();
    if (!canvas) continue;
    rect.Position();  // updates everything above it
    Vec3 world = canvas->Camera().ScreenToWorld({screenPosition.x, screenPosition.y, 0});
    Vec3 local = rect.GetObject().ToLocal(world);
    return {local.x, local.y};
  }
  return {};
}

}  // namespace Skelder
