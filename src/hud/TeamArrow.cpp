#include "hud/TeamArrow.h"

#include <algorithm>

#include "engine/CodeNeeds.h"
#include "engine/view/Camera.h"
#include "ui/ScreenSettings.h"

namespace Skelder {

namespace {

Vec2 Swapped(Vec2 p) {
  return {p.y, p.x};
}

// Returns where the line from `a` to `b` crosses this x, if that is between `low` and `high`.
std::optional<Vec2> Crossing(Vec2 a, Vec2 b, float x, float low, float high) {
  if (a.x > b.x) std::swap(a, b);
  if (a.x == b.x || x < a.x || x > b.x) return {};
  const float y = Lerp(a.y, b.y, (x - a.x) / (b.x - a.x));
  return y >= low && y <= high ? std::optional(Vec2{x, y}) : std::nullopt;
}

// The part of the screen that no notch hides, as shares of its size.
Area GetViewportRectConsideringNotch(const World& world) {
  const ScreenSettings screen = ScreenSettings::Of(world);
  const float notch = screen.NotchWidthPercentage();
  return {screen.Orientation() == ScreenOrientation::LandscapeLeft ? notch : 0, 0, 1 - notch, 1};
}

// A distant point can be behind the camera. It then has no position on the screen, so use a point on the way
// to it.
Vec3 ViewportPointTowards(const Camera& camera, Vec3 from, Vec3 to) {
  constexpr float MaxDistance = 40;
  const Vec3 way = to - from;
  float reach = std::min(1.f, MaxDistance / std::max(way.Length(), 0.001f));
  Vec3 point = camera.WorldToViewport(from + way * reach);
  for (; point.z <= camera.NearPlane && reach > 0.01f; reach *= 0.8f)
    point = camera.WorldToViewport(from + way * reach);
  return point;
}

}  // namespace

std::optional<Vec2> LineRectIntersection(Vec2 start, Vec2 end, const Area& rectangle) {
  for (float x : {rectangle.Right(), rectangle.X})
    if (auto hit = Crossing(start, end, x, rectangle.Y, rectangle.Top())) return hit;
  for (float y : {rectangle.Top(), rectangle.Y})
    if (auto hit = Crossing(Swapped(start), Swapped(end), y, rectangle.X, rectangle.Right()))
      return Swapped(*hit);
  return {};
}

const Needs<TeamArrow, RectTransform> needs;

void TeamArrow::Bind(Elements& elements) {
  elements.Find("Upright", _upright);
  elements.Find("Player", _playerPic);
  elements.Find("Ping", _pingImage);
  elements.Find("Circle", _circleImage);
  elements.Find("Heal", _healIndicator);
}

void TeamArrow::Setup(const std::string& charImage) {
  _playerPic->Sprite = charImage;
  _pingImage->GetObject().SetActive(false);
}

void TeamArrow::SetupNotification(NotifyTeamType type, Ticks ticksDuration) {
  constexpr float fullSize = 1.3f, fullSeconds = 3;
  const float seconds = ticksDuration.Seconds(), size = fullSize * seconds / fullSeconds;
  GetObject().SetLocalScale({size, size, size});
  ScaleTo(GetObject(), {0, 0, 0}, seconds).SetEase(Ease::InSine);
  _playerPic->GetObject().SetActive(false);
  if (const auto look = TeamMarkLook::Of(type, _pictures)) {
    _circleImage->Color = look->Color.WithAlpha(0.5f);
    _pingImage->Sprite = look->Picture;
  }
}

void TeamArrow::SetPosition(const PointerCameras& cameras, Vec3 localPlayer, Vec3 other, bool isDead) {
  if (_healIndicator->IsActive() != isDead) _healIndicator->SetActive(isDead);
  const Vec3 from = cameras.World.WorldToViewport(localPlayer);
  const Vec3 to = ViewportPointTowards(cameras.World, localPlayer, other);
  const Vec2 way{(to.x - from.x) * cameras.World.Aspect(), to.y - from.y};
  GetObject().SetLocalRotation(Quat::Euler({0, 0, std::atan2(way.y, way.x) * RadToDeg - 90}));
  _upright->SetRotation({});
  if (auto border =
          LineRectIntersection({to.x, to.y}, {from.x, from.y}, GetViewportRectConsideringNotch(GetWorld())))
    Get<RectTransform>()->SetPosition(cameras.Ui.ViewportToWorld({border->x, border->y, 0}));
}

}  // namespace Skelder
