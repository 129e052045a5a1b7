/*
 * Puts items on the ground and hands them to players who stand on them. The server creates an
 * item, gives it its profile, spawns it and then tells clients where it flies from. While a player
 * is inside the trigger, a step on the server checks who has waited long enough, and the item then
 * either vanishes or turns into the skill given up for it. Clients rebuild the profile from synced
 * data and follow moves through Rpcs. The update loop switches itself off when nobody is inside,
 * and OnTriggerEnter switches it on again.
 */
#include "skills/drops/DroppableController.h"

#include "core/Layers.h"
#include "engine/CodeNeeds.h"
#include "engine/World.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "match/CollisionTriggerController.h"
#include "match/GameObjectFactory.h"
#include "match/PhysicsHelper.h"
#include "net/ServerSpawnController.h"
#include "skills/drops/Drops.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

// Finds a place nearby without other items or players. No collider of `between` hides it.
Vec3 FindRoom(World& world, Vec3 near, LayerMask between = MaskOf(Layer::Obstacle)) {
  constexpr float farthest = 6, clearance = 1.1f;
  return PhysicsHelper::GetRandomPointInPlane(
      world, near, farthest, MaskOf(Layer::Droppable) | MaskOf(Layer::Player), clearance, between);
}

// The same, but the place can also be behind a rock or a wall. Rocks can enclose ground that no way leads to.
Vec3 FindReachableRoom(World& world, Vec3 near) {
  constexpr int mostTries = 10;
  constexpr float there = 0.1f;
  std::vector<Vec3> way;
  for (int i = 0; i < mostTries; i++) {
    const Vec3 place = FindRoom(world, near, 0);
    // Finding a path isn't enough: it must also end within 0.1 of the place, or the item could lie
    // beyond the point where the path stops.
    if (Navigation::Of(world).FindPath(near, place, way) && Distance(way.back(), place) < there) return place;
  }
  return near;
}

void Drop(SceneObject& from, const SkillProfile& skill, Vec3 place) {
  SpawnDroppable(from.GetWorld(), skill, place).Get<DroppableController>()->OnPlayerDiedDrop(from.Position());
}

}  // namespace

SceneObject& SpawnDroppable(World& world, const SkillProfile& skill, Vec3 position) {
  SceneObject& item = GameCore::Of(world).Match.GameObjectFactory->CreateNetworkObject(
      GameNetworkPrefabType::DroppableController, position);
  item.Get<DroppableController>()->SetSkillProfile(skill);
  ServerSpawnController::Of(world).SpawnObject(item);
  return item;
}

void DropItem(SceneObject& from, const SkillProfile& skill) {
  Drop(from, skill, FindRoom(from.GetWorld(), from.Position()));
}

void ScatterItem(SceneObject& from, const SkillProfile& skill) {
  Drop(from, skill, FindReachableRoom(from.GetWorld(), from.Position()));
}

// AwakeCallback keeps the trigger's pointer, and the other methods use it without checking for
// null.
const Needs<DroppableController, CollisionTriggerController> needs;

void DroppableController::AwakeCallback() {
  _insiders = Get<CollisionTriggerController>();
}

// Fills in the profile from the synced data if nothing has set it yet. Empty data leaves it unset,
// and then FixedUpdateLoop gives nothing away.
void DroppableController::StartCallback() {
  if (!_skillProfile && !_skillDataProfile->IsEmpty()) _skillProfile.emplace(_skillDataProfile, Tick());
}

void DroppableController::SetSkillProfile(const Skelder::SkillProfile& skill) {
  if (!OnServer()) return;
  _skillDataProfile = skill.GetProfileData(Tick());
  _skillProfile = skill;
}

void DroppableController::OnChangeSkillProfile(const ProfileDataStruct& data) {
  // The profile is replaced before the observers are told, so they already read the new one.
  _skillProfile.emplace(data, Tick());
  GetObject().Each<IDroppable>([](IDroppable& item) { item.OnChangeSkillProfile(); });
}

bool DroppableController::HasAnyPlayerOnTopOf() const {
  // One entry is enough, since only the presence of a player matters.
  CollisionTriggerController::CollisionData first;
  return _insiders->GetAllInsiderColliderNonAlloc({&first, 1}, MaskOf(Layer::Player)) > 0;
}

// Stops when `visit` returns false.
template <class Visit>
void DroppableController::ForEachPlayerInside(Visit&& visit) {
  // Room for ten colliders; a single pass visits no more than that.
  std::array<CollisionTriggerController::CollisionData, 10> inside;
  size_t count = _insiders->GetAllInsiderColliderNonAlloc(inside, MaskOf(Layer::Player));
  for (size_t i = 0; i < count; i++) {
    Collider& player = *inside[i].CollisionCollider;
    if (auto* inventory = player.GetObject().Get<GameInventoryController>())
      if (!visit(player, *inventory, inside[i].Tick)) return;
  }
}

void DroppableController::FixedUpdateLoop() {
  if (!_insiders->HasAnyInside<GameInventoryController>()) return SetEnabled(false);  // until a player comes
  if (!_skillProfile || _unspawned) return;
  ForEachPlayerInside([&](Collider& player, GameInventoryController& inventory, Skelder::Tick enteredAt) {
    // A player who can't take the item starts waiting again on each step.
    if (!inventory.IsEligible(*_skillProfile)) {
      _insiders->ResetCollider(player);
      return true;
    }
    // Clients stop here; only the server hands out items. The wait must be fully over: a player
    // who entered at tick 100 and needs 30 ticks gets the item at 131, because at 130 the sum
    // still equals the current tick.
    if (!IsServer() || enteredAt + inventory.GetDroppableTicksToCollect(*_skillProfile) >= Tick())
      return true;
    std::optional<Skelder::SkillProfile> givenUp;
    // If the inventory refuses the item, the next player inside gets a chance.
    if (!inventory.AddSkill(*_skillProfile, &givenUp)) return true;
    if (givenUp) {
      Swap(*givenUp);
    } else {
      Vanish();
    }
    // The item is now gone or has become another one, so nobody else may take it in this pass.
    return false;
  });
}

// Players don't leave a trigger that has been destroyed, so the offers to exchange must be withdrawn first.
void DroppableController::Vanish() {
  ForEachPlayerInside([&](Collider& player, GameInventoryController&, Skelder::Tick) {
    OnTriggerExit(player);
    return true;
  });
  Unspawn();
}

void DroppableController::Swap(const Skelder::SkillProfile& givenUp) {
  SetSkillProfile(givenUp);
  Vec3 to = FindRoom(GetWorld(), GetObject().Position());
  // On a host, the position must stay as it is until OnDropSwap runs there, because that method
  // reads it as the start of the flight. Moved here already, the item would seem to fly from its
  // new place.
  if (!IsClient()) GetObject().SetPosition(to);
  // Everybody inside has waited for the old item, so the wait starts anew for the one that
  // replaces it.
  _insiders->ResetAllColliders();
  RpcOnDropSwap(to);
}

void DroppableController::OnTriggerEnter(Collider& other) {
  if (other.GetObject().Get<GameInventoryController>()) SetEnabled(true);
}

// Withdraws the offer by the category of the current profile, so Vanish() calls this while the
// profile is still set.
void DroppableController::OnTriggerExit(Collider& other) {
  if (!IsServer() || !_skillProfile) return;
  if (auto* inventory = other.GetObject().Get<GameInventoryController>())
    inventory->RemovePossibleExchange(_skillProfile->Category());
}

void DroppableController::OnFlyFrom(Vec3 from) {
  GetObject().Each<IDroppable>([&](IDroppable& item) { item.OnPlayerDrop(from); });
}

void DroppableController::OnDropSwap(Vec3 to) {
  // Read before the move, which overwrites it.
  Vec3 from = GetObject().Position();
  GetObject().SetPosition(to);
  OnFlyFrom(from);
}

}  // namespace Skelder
