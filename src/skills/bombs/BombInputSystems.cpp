#include "skills/bombs/BombInputSystems.h"

#include <algorithm>

#include "characters/HitController.h"
#include "engine/physics/CollisionSpace.h"
#include "match/GameObjectFactory.h"
#include "match/GameplayHelper.h"
#include "net/ServerSpawnController.h"
#include "net/TimeMachineTransformController.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/BoomerangController.h"
#include "skills/bombs/TimeBombController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

using enum NetworkDataType;

void BombInflictDamageGameInputSystem::Spawn(const SkillProfile& skill) {
  constexpr float BeforeWall = 0.1f;
  World& world = Player().GetWorld();
  const Vec3 from = Player().Position();
  const Vec2 aim = _input.ShootDir();
  float distance = aim.Length() * Get<GameInventoryController>()->AimRange(_input.SlotType);
  Vec3 direction = ToVector3(aim.Normalized());
  if (auto wall = CollisionSpace::Of(world).Ray(from, direction, distance, MaskOf(Layer::Obstacle)))
    distance = std::max(wall->Distance - BeforeWall, 0.f);
  const Vec3 target = from + direction * distance;

  TimeBombProperties bomb;
  static_cast<Owner&>(bomb) = Owner::Of(Player());
  bomb.SpawnTick = Core().GameLoop->Tick();
  bomb.ExplosionTick = bomb.SpawnTick + Ticks::TruncatedFromMilliseconds(skill.Get<Duration>());
  bomb.Radius = skill.Get<Radius, float>();
  bomb.Damage = skill.Get<Damage>();
  bomb.Origin = ToVector2(from);
  bomb.Target = ToVector2(target);
  bomb.SubCategory = skill.SubCategory();
  bomb.Rarity = skill.Rarity();
  bomb.AttackId = ProjectileId;
  bomb.HasSlow = IsSlowShot();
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

void BoomerangGameInputSystem::Spawn(const SkillProfile& skill) {
  constexpr float height = 1, lookedFurther = 5, mostAngle = 60, fullCurveFrom = 3;
  World& world = Player().GetWorld();
  const float range = skill.Get<Range, float>();
  const Vec2 aim = _input.ShootDir();
  const Vec3 place = Player().Position();
  const Tick seen = HitController::SeenBy(Player(), _input.Tick);
  auto near = CollisionSpace::Of(world).Overlap(place, range + lookedFurther, MaskOf(Layer::Player));
  SceneObject* target =
      GameplayHelper::GetClosestVisiblePlayerByAngle(Player(), aim, range, near, mostAngle, seen);

  BoomerangProperties thrown;
  static_cast<Owner&>(thrown) = Owner::Of(Player());
  thrown.TargetNetId = target ? target->Get<NetworkIdentity>()->Id() : 0;
  thrown.AttackId = ProjectileId;
  thrown.Damage = skill.Get<Damage>();
  thrown.BoomerangRadius = skill.Get<Radius, float>();
  thrown.Speed = skill.Get<Speed, float>();
  thrown.Knockback = skill.Get<Knockback>();
  thrown.FollowRange = range / 2;
  thrown.SkillRarity = skill.Rarity();
  thrown.TargetPosition = target ? ToVector2(TimeMachineTransformController::PositionAt(*target, seen))
                                 : ToVector2(place) + aim.Normalized() * range;
  const Vec3 from = place + Vec3{0, height, 0};
  thrown.CurveScale = Clamp01((ToVector3(thrown.TargetPosition) - from).Length() / fullCurveFrom);
  SceneObject& object =
      Core().Match.GameObjectFactory->CreateNetworkObject(GameNetworkPrefabType::BoomerangController, from);
  object.Get<BoomerangController>()->SetupBoomerang(thrown);
  ServerSpawnController::Of(world).SpawnObject(object);
}

}  // namespace Skelder
