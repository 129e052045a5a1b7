#include "skills/bombs/BombInputSystems.h"

#include <algorithm>

#include "engine/physics/CollisionSpace.h"
#include "match/GameObjectFactory.h"
#include "net/ServerSpawnController.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/TimeBombController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

using enum NetworkDataType;

void BombInflictDamageGameInputSystem::Spawn(const SkillProfile& skill) {
  constexpr float BeforeWall = 0.1f;
  World& world = Player().GetWorld();
  const Vec3 from = Player().Position();
  const Vec2 aim = _input.ShootDir();
  float reach =
      skill.Get<Range, float>() + static_cast<float>(Get<GameInventoryController>()->RangeWeaponModifier());
  float distance = aim.Length() * reach;
  Vec3 direction = ToVector3(aim.Normalized());
  if (auto wall = CollisionSpace::Of(world).Ray(from, direction, distance, MaskOf(Layer::Obstacle)))
    distance = std::max(wall->Distance - BeforeWall, 0.f);
  const Vec3 target = from + direction * distance;

  TimeBombProperties bomb;
  static_cast<Owner&>(bomb) = Owner::Of(Player());
  bomb.SpawnTick = Core().GameLoop->Tick();
  bomb.ExplosionTick = bomb.SpawnTick + Ticks(skill.Get<Duration>() * 60 / 1000);
  bomb.Radius = skill.Get<Radius, float>();
  bomb.Damage = skill.Get<Damage>();
  bomb.Origin = ToVector2(from);
  bomb.Target = ToVector2(target);
  bomb.Rarity = skill.Rarity();
  bomb.AttackId = ProjectileId;
  SceneObject& object = Core().Match.GameObjectFactory->CreateNetworkObject(
      GameNetworkPrefabType::TimeBombInflictDamageController, target);
  object.Get<TimeBombInflictDamageController>()->SetupTimeBombDamage(bomb, skill.Get<Knockback>());
  ServerSpawnController::Of(world).SpawnObject(object);
}

void BombRollDamageGameInputSystem::Spawn(const SkillProfile& skill) {
  ProjectileProperties bomb = Shot(skill);
  bomb.ProjectileRadius = skill.Get<Angle, float>();
  SceneObject& object = Core().Match.GameObjectFactory->CreateNetworkObject(
      GameNetworkPrefabType::BombProjectileController, Player().Position());
  object.Get<BombProjectileController>()->SetupBombProjectile(bomb, skill.Get<Radius, float>());
  ServerSpawnController::Of(object.GetWorld()).SpawnObject(object);
}

}  // namespace Skelder
