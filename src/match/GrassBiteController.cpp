#include "match/GrassBiteController.h"

#include "characters/VisibilityInjectorController.h"
#include "core/Layers.h"
#include "engine/World.h"
#include "engine/physics/Collider.h"
#include "engine/physics/CollisionSpace.h"
#include "match/BiomeManager.h"

namespace Skelder {

namespace {

constexpr float Reach = 6;  // how far a bite reaches

// Destroys the clumps of a bush that have been eaten. A clump is a trigger that hides items and eggs,
// together with its picture on clients.
void TakeEatenClumps(SceneObject& bush, const std::function<bool(Vec3)>& isEaten) {
  // What remains is too small to hide anything. It is also flatter, which tells it from whole clumps.
  constexpr float remains = 0.3f, height = 0.25f;
  auto& injector = *bush.Get<VisibilityInjectorController>();
  for (Collider* clump : bush.GetAll<Collider>()) {
    const Vec3 place = bush.Position() + clump->Center();
    if (!isEaten(place)) continue;
    for (Collider* item :
         CollisionSpace::Of(bush.GetWorld()).Overlap(place, clump->Radius(), MaskOf(Layer::Droppable)))
      injector.OnTriggerExit(*item);
    bush.GetWorld().Destroy(clump);
  }
  for (SceneObject* clump : bush.Children()) {
    const Vec3 scale = clump->LocalScale();
    if (isEaten(clump->Position()) && scale.y == scale.x)
      clump->SetLocalScale({scale.x * remains, scale.y * height, scale.z * remains});
  }
}

}  // namespace

void GrassBiteController::StartCallback() {
  for (const BitePosition& bite : _bitePositions) AddBiteAtPosition({bite.x, bite.y});
  _onBite = _bitePositions.OnChange.Connect([this](auto, int32_t, const BitePosition& bite) {
    AddBiteAtPosition({bite.x, bite.y});
  });
}

void GrassBiteController::AddBiteAtPosition(Vec2 position) {
  // These rectangles together cover nearly a disc.
  static constexpr Vec2 rectangles[] = {{8.8f, 8.8f}, {7.7f, 9.7f},  {6.5f, 10.7f}, {5.6f, 11.4f},
                                        {9.7f, 7.7f}, {10.7f, 6.5f}, {11.4f, 5.6f}};
  BiomeManager& ground = *Core().BiomeManager;
  for (Vec2 size : rectangles) ground.UpdateBiome(BiomeType::GrassDefault, position, size.x, size.y, IsBush);
  auto isEaten = [&](Vec3 place) {
    return Distance(ToVector2(place), position) < Reach && !IsBush(ground.GetBiome(place).Type);
  };
  for (const auto& [cell, bush] : ground.Objects())
    if (bush && IsBush(cell.Type)) TakeEatenClumps(*bush, isEaten);
}

}  // namespace Skelder
