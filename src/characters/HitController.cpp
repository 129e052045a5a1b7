#include "characters/HitController.h"

#include <algorithm>
#include <span>

#include "characters/PlayerLatencyController.h"
#include "engine/net/Network.h"
#include "engine/physics/CollisionSpace.h"
#include "engine/physics/Footprint.h"
#include "net/TimeMachineTransformController.h"

namespace Skelder::HitController {

namespace {

constexpr LayerMask Players = MaskOf(Layer::Player);
constexpr LayerMask Scenery = MaskOf(Layer::Obstacle) | MaskOf(Layer::ObstacleBombPass);
// how far players may have moved since the tick that is checked
constexpr float MostMoved = 6;
// Cosine of the largest angle to the side at which something still counts as in front of a shot or lunge.
constexpr float InFront = 0.5f;

// A player's shape is an upright cylinder.
std::optional<HitInfo> HitPlayer(const HitTest& test, const Collider& player, Vec3 place) {
  Vec3 from = test.Position - test.Way;
  Vec2 offset = ToVector2(place - from), way = ToVector2(test.Way);
  if (Dot(offset, way) < InFront * offset.Length() * way.Length()) return std::nullopt;
  float share = way == Vec2{} ? 0 : Clamp01(Dot(offset, way) / way.SqrLength());
  Vec2 half = player.GetFootprint().HalfSize();
  float width = std::max(half.x, half.y);
  if ((offset - way * share).Length() > width + test.Radius) return std::nullopt;
  if (IsShielded(player, from, ToVector3(offset), test.Walls)) return std::nullopt;
  Vec3 direction = ToVector3(offset - way * share).Normalized();
  return HitInfo{const_cast<Collider*>(&player), direction, place - direction * width};
}

std::optional<HitInfo> RunInto(const HitTest& test, const Collider& obstacle) {
  Vec2 from = ToVector2(test.Position - test.Way), way = ToVector2(test.Way);
  Vec2 direction = way.Normalized();
  float ahead = way.Length() + std::max(test.Radius - MiddleRadius, 0.f);
  float touched = obstacle.GetFootprint().Cast(from, direction, ahead, MiddleRadius);
  if (touched < 0) return std::nullopt;
  Vec3 point = ToVector3(from + direction * (touched + MiddleRadius), test.Position.y);
  return HitInfo{const_cast<Collider*>(&obstacle), ToVector3(direction), point};
}

std::optional<HitInfo> ReachScenery(const HitTest& test, const Collider& obstacle) {
  Vec3 point = obstacle.ClosestPoint(test.Position);
  Vec3 way = ToVector3(ToVector2(point - test.Position));
  if (way.Length() > test.Radius || IsShielded(obstacle, test.Position, way, test.Walls)) return std::nullopt;
  return HitInfo{const_cast<Collider*>(&obstacle), way.Normalized(), point};
}

}  // namespace

bool IsShielded(const Collider& target, Vec3 from, Vec3 way, LayerMask walls) {
  // Skip triggers: the barrel in which a player hides is on these layers too, but isn't solid.
  auto stands = [&](const CastHit& met) { return !met.Hit->IsTrigger(); };
  const CollisionSpace& space = CollisionSpace::Of(target.GetWorld());
  auto wall = space.Ray(from, way, way.Length(), walls);
  if (wall && !stands(*wall)) {
    auto all = space.RayAll(from, way, way.Length(), walls);
    auto first = std::ranges::find_if(all, stands);
    return first != all.end() && first->Hit != &target;
  }
  return wall && wall->Hit != &target;
}

std::optional<HitInfo> IsHittingCollider(const HitTest& test, const Collider& collider) {
  if (collider.IsTrigger()) return std::nullopt;
  const SceneObject& object = collider.GetObject();
  std::optional<HitInfo> hit;
  if (const auto* past = object.Get<TimeMachineTransformController>()) {
    hit = HitPlayer(test, collider, past->PositionAt(test.CheckTick));
  } else {
    hit = test.Way == Vec3{} ? ReachScenery(test, collider) : RunInto(test, collider);
  }
  return hit && !test.Attacker.IsFriend(object) ? hit : std::nullopt;
}

Hits CheckHitColliders(World& world, const HitTest& test) {
  Hits hits;
  const CollisionSpace& space = CollisionSpace::Of(world);
  Vec3 from = test.Position - test.Way;
  float reach = test.Radius + test.Way.Length();
  auto strike = [&](LayerMask layers, float margin) {
    std::array<Collider*, 20> near;
    size_t count = space.Overlap(from, reach + margin, layers, near);
    for (const Collider* collider : std::span(near).first(count))
      if (auto hit = IsHittingCollider(test, *collider); hit && hits.Count < hits.HittingInfo.size())
        hits.HittingInfo[hits.Count++] = *hit;
  };
  strike(Players, MostMoved);
  strike(Scenery, 0);
  return hits;
}

SceneObject* FindStruck(World& world, uint32_t netId, Vec3 place) {
  constexpr float reach = 1;  // the place of a wide shot is in front of the thing that it has hit
  if (netId) return Network::Of(world).FindObject(netId);
  std::array<Collider*, 20> near;
  size_t count = CollisionSpace::Of(world).Overlap(place, reach, Scenery, near);
  for (const Collider* collider : std::span(near).first(count))
    if (!collider->IsTrigger() && !collider->GetObject().Get<NetworkIdentity>())
      return &collider->GetObject();
  return nullptr;
}

Ticks DelayOf(const SceneObject* player) {
  const auto* latency = player ? player->Get<PlayerLatencyController>() : nullptr;
  return Ticks(latency ? latency->LatencyTicks() : 0);
}

Tick SeenBy(const SceneObject& player, Tick actedOn) {
  // An input also waits for a step of the client and for one of the server.
  constexpr Ticks WaitsForSteps(2);
  const Tick now = GameCore::Of(player.GetWorld()).GameLoop->Tick();
  const Ticks longestWay = PlayerLatencyController::LongestWayFrom(player);
  return std::clamp(actedOn, now - longestWay - WaitsForSteps, now) - DelayOf(&player);
}

}  // namespace Skelder::HitController
