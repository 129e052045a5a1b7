#include "match/GrassBiteController.h"

#include <algorithm>

#include "core/Layers.h"
#include "engine/World.h"
#include "engine/physics/Collider.h"
#include "engine/physics/CollisionSpace.h"
#include "match/BiomeManager.h"

namespace Skelder {

namespace {

constexpr float Reach = 6;  // how far a bite reaches

// Makes the leaves of a clump small whose middle has been eaten. If the ground at its edge still hides
// players, they move there and cover it.
void ShrinkLeaves(SceneObject& clump, const std::function<bool(Vec3)>& hides) {
  constexpr float radius = 2, step = 0.25f;  // of a clump with scale 1
  // Otherwise, too little remains to hide anything. It is also flatter, which tells it from other clumps.
  constexpr float remains = 0.3f, height = 0.25f;
  const float scale = clump.LocalScale().x, reach = radius * scale;
  std::vector<Vec3> hiding;
  Vec3 sum;
  for (float x = -reach; x <= reach; x += step)
    for (float z = -reach; z <= reach; z += step) {
      const Vec3 place = clump.Position() + Vec3{x, 0, z};
      if (Distance(place, clump.Position()) > reach || !hides(place)) continue;
      hiding.push_back(place);
      sum += place;
    }
  if (hiding.empty()) return clump.SetLocalScale(Vec3{remains, height, remains} * scale);
  const auto count = static_cast<float>(hiding.size());
  const Vec3 middle = sum / count;
  float distance = 0;  // on average, two thirds of the radius of a disc
  for (Vec3 place : hiding) distance += Distance(place, middle) / count;
  const float covering = std::clamp(1.5f * distance / radius, remains * scale, scale);
  clump.SetPosition(middle);
  clump.SetLocalScale({covering, covering, covering});
}

// Destroys the clumps of a bush that have been eaten. A clump is a trigger that hides items and eggs,
// together with its picture on clients.
void TakeEatenClumps(SceneObject& bush, const std::function<bool(Vec3)>& isEaten,
                     const std::function<bool(Vec3)>& hides) {
  for (Collider* clump : bush.GetAll<Collider>()) {
    const Vec3 place = bush.Position() + clump->Center();
    if (!isEaten(place)) continue;
    for (Collider* item :
         CollisionSpace::Of(bush.GetWorld()).Overlap(place, clump->Radius(), MaskOf(Layer::Droppable)))
      bush.Each<ITriggerObserver>([item](ITriggerObserver& observer) { observer.OnTriggerExit(*item); });
    bush.GetWorld().Destroy(clump);
  }
  for (SceneObject* clump : bush.Children()) {
    const Vec3 scale = clump->LocalScale();
    if (isEaten(clump->Position()) && scale.y == scale.x) ShrinkLeaves(*clump, hides);
  }
}

}  // namespace

void GrassBiteController::StartCallback() {
  for (const BitePosition& bite : _bitePositions) AddBiteAtPosition({bite.x, bite.y});
  _onBite = _bitePositions.OnChange.Connect([this](auto, int32_t, const BitePosition& bite) {
    AddBiteAtPosition({bite.x, bite.y});
  });
  LogInfo("Spawned Grass Bite Controller!");
}

void GrassBiteController::AddBiteAtPosition(Vec2 position) {
  // These rectangles together cover nearly a disc.
  static constexpr Vec2 rectangles[] = {{8.8f, 8.8f}, {7.7f, 9.7f},  {6.5f, 10.7f}, {5.6f, 11.4f},
                                        {9.7f, 7.7f}, {10.7f, 6.5f}, {11.4f, 5.6f}};
  BiomeManager& ground = *Core().BiomeManager;
  if (SceneObject* bitten = ground.GetTargetObj(ground.GetBiome(position)))
    bitten->Each<IBushBite>([position](IBushBite& bush) { bush.OnBite(position); });
  for (Vec2 size : rectangles) ground.UpdateBiome(BiomeType::GrassDefault, position, size.x, size.y, IsBush);
  auto hides = [&](Vec3 place) { return IsBush(ground.GetBiome(place).Type); };
  auto isEaten = [&](Vec3 place) { return Distance(ToVector2(place), position) < Reach && !hides(place); };
  for (const auto& [cell, bush] : ground.Objects())
    if (bush && IsBush(cell.Type)) TakeEatenClumps(*bush, isEaten, hides);
}

}  // namespace Skelder
