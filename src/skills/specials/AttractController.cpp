#include "skills/specials/AttractController.h"

#include <algorithm>

#include "characters/Effect.h"
#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "characters/PlayerLatencyController.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/CollisionSpace.h"
#include "skills/Aim.h"
#include "skills/drops/DroppableController.h"
#include "skills/inventory/GameInventoryController.h"
#include "skills/specials/LastingSpecial.h"

namespace Skelder {

void AttractController::FixedUpdateLoop() {
  if (Get<HealthController>()->IsDead()) return LetGo();
  if (_pull) return Continue();
  if (!IsServer() || Tick() < _nextSearch) return;
  // Don't use the tongue during a special such as invisibility, because it would reveal the player.
  if (const auto* special = Get<LastingSpecial>(); !special || !special->IsActive()) Search();
}

void AttractController::Search() {
  constexpr Ticks untilNextSearch(20);
  const Vec2 ahead = ToVector2(GetObject().Forward());
  const auto* item = ChooseItem(GetObject(), _items, [&](const DroppableController& candidate, Vec3 way) {
    return !candidate.IsBeingAttracted && AngleBetween(ahead, ToVector2(way)) <= _angleToCatchObjects / 2 &&
           !FindWall(way, way.Length());
  });
  _nextSearch = Tick() + (item ? Ticks::TruncatedFromSeconds(_cooldownInSeconds) : untilNextSearch);
  if (!item) return;
  Begin(item->NetId(), Tick());
  if (!IsClient()) RpcClientPrepareToAttract(item->NetId(), Tick());
}

void AttractController::Begin(uint32_t id, Skelder::Tick start) {
  LetGo();
  auto* item = GameNetworkHelper::GetObjectFromNetIdValue<DroppableController>(GetWorld(), id);
  if (!item) return;
  item->IsBeingAttracted = true;
  _pull = {item, item->GetObject().Position(), start, Tick()};
  GetObject().Each<IPassiveSkill>([](IPassiveSkill& shown) { shown.OnStartPassiveSkillEffect(); });
  GetObject().Each<IEffect>(
      [&](IEffect& effect) { effect.StartEffect(EffectType::Tongue, _timeToAttractInSeconds); });
}

void AttractController::Continue() {
  const Ticks passed = Tick() - _pull->Start, half = HalfTimeToAttract();
  if (!_pull->Item || passed > TimeToAttract() + Ticks(_ticksToFollowPlayerAfterAnimation)) return LetGo();
  if (passed > half) {
    const float way = std::min(static_cast<float>((passed - half).Count) / half.Count, 1.f);
    _pull->Item->GetObject().SetPosition(Skelder::Lerp(_pull->From, AttractingToPosition(), way));
  }
  if (IsClient()) ShowTongue(passed);
}

void AttractController::LetGo() {
  if (!_pull) return;
  if (auto* item = _pull->Item.Get()) {
    item->IsBeingAttracted = false;
    if (IsServer()) item->StayHere();
  }
  _pull.reset();
  GetObject().Each<IPassiveSkill>([](IPassiveSkill& shown) { shown.OnStopPassiveSkillEffect(); });
  GetObject().Each<IEffect>([](IEffect& effect) { effect.StopEffect(EffectType::Tongue); });
  GetObject().Each<IHintWeapon>(
      [](IHintWeapon& hint) { hint.HideHint(SkillCategory::Special, SkillSubCategory::Invisibility); });
}

std::optional<CastHit> AttractController::FindWall(Vec3 direction, float distance) const {
  constexpr LayerMask walls = MaskOf(Layer::Obstacle) | MaskOf(Layer::ObstacleBombPass);
  const float width = Get<Collider>()->Radius() / 2;
  return CollisionSpace::Of(GetWorld()).CircleCast(GetObject().Position(), width, direction, distance, walls);
}

// On its own screen, a moving player is already further ahead, so the server moves the item to that place. A
// rock can lie there, and nobody could take the item out of it.
Vec3 AttractController::AttractingToPosition() const {
  constexpr int32_t unnoticed = 3;
  const auto& movement = *Get<MovementController>();
  const int32_t latency = Get<PlayerLatencyController>()->LatencyTicks();
  const float ahead =
      movement.IsMoving() && latency > unnoticed ? movement.Speed() / 60 * static_cast<float>(latency) : 0;
  const Vec3 way = GetObject().Forward();
  const float distance = _offsetToLeaveObject + ahead;
  const auto wall = FindWall(way, distance);
  return GetObject().Position() + way * (wall ? wall->Distance : distance);
}

// The tongue is drawn as the hint of the special. A client that hears late of the pull lets the tongue come
// out faster, so that it always grows from the mouth.
void AttractController::ShowTongue(Ticks passed) const {
  const auto* special = Get<GameInventoryController>()->GetSkillInSlot(InventorySlotType::Special);
  if (!special) return;
  const Vec3 way = _pull->Item->GetObject().Position() - AttractingToPosition();
  const Ticks late = _pull->SeenAt - _pull->Start, left = HalfTimeToAttract() - late;
  const float out = passed - late < left ? static_cast<float>((passed - late).Count) / left.Count : 1.f;
  const ChameleonTongueHintProperties tongue(ToVector2(way).Normalized(), way.Length() * out);
  GetObject().Each<IHintWeapon>([&](IHintWeapon& hint) { hint.ShowHint(*special, tongue); });
}

}  // namespace Skelder
