#include "skills/placed/PlacedInputSystems.h"

#include "characters/VisibilityController.h"
#include "match/GameObjectFactory.h"
#include "net/ServerSpawnController.h"
#include "skills/inventory/GameInventoryController.h"
#include "skills/placed/BarrelController.h"
#include "skills/placed/DestructibleBoxController.h"
#include "skills/placed/TrapController.h"

namespace Skelder {

using enum NetworkDataType;

void PlacedGameInputSystem::ExecuteLogic() {
  auto& inventory = *Get<GameInventoryController>();
  const SkillProfile* skill = inventory.GetSkillInSlot(_input.SlotType);
  if (!Core().IsServer() || !skill) return;
  SceneObject& placed = Make(*skill);
  inventory.UseSkillInSlot(_input.SlotType, inventory.Tick(), true);
  ServerSpawnController::Of(placed.GetWorld()).SpawnObject(placed);
}

SceneObject& TrapGameInputSystem::Make(const SkillProfile& skill) {
  constexpr Ticks closing(40);
  SceneObject& trap = Core().Match.GameObjectFactory->CreateNetworkObject(
      GameNetworkPrefabType::TrapController, Player().Position());
  trap.Get<TrapController>()->Setup(skill.Get<Damage>(), closing, Player());
  return trap;
}

SceneObject& DestructibleBoxGameInputSystem::Make(const SkillProfile&) {
  constexpr float inFront = 3;
  Vec3 forward = ToVector3(ToVector2(Player().Forward()).Normalized());
  SceneObject& box = Core().Match.GameObjectFactory->CreateNetworkObject(
      GameNetworkPrefabType::DestructibleBox, Player().Position() + forward * inFront);
  box.Get<DestructibleBoxController>()->Setup(forward);
  return box;
}

bool BarrelGameInputSystem::PreValidate(NetworkErrorType& error) {
  return ConsumableGameInputSystem::PreValidate(error) &&
         (!Get<VisibilityController>()->HasType(VisibilityType::Barrel) ||
          Refuse("the player hides in a barrel already"));
}

SceneObject& BarrelGameInputSystem::Make(const SkillProfile&) {
  SceneObject& barrel =
      Core().Match.GameObjectFactory->CreateNetworkObject(GameNetworkPrefabType::BarrelController);
  Vec3 place = Player().Position();
  barrel.SetPosition({place.x, barrel.Position().y, place.z});
  barrel.Get<BarrelController>()->Setup(Player());
  return barrel;
}

}  // namespace Skelder
