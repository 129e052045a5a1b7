#include "skills/placed/BarrelController.h"

#include "characters/VisibilityController.h"
#include "characters/VisibilityInjectorController.h"
#include "core/Layers.h"
#include "engine/CodeNeeds.h"
#include "engine/physics/Collider.h"
#include "skills/placed/Placed.h"

namespace Skelder {

const Needs<BarrelController, Collider> needs;

// Hide the player at once, because it may try to use a second barrel on the same step.
void BarrelController::Setup(SceneObject& ownerPlayer) {
  _ownerNetId = ownerPlayer.Get<NetworkIdentity>()->Id();
  HideOwner();
}

void BarrelController::StartCallback() {
  if (GetOwnerId() == 0) {
    Get<Collider>()->SetTrigger(false);
    GetObject().SetLayer(Layer::ObstacleBombPass);
    return SetEnabled(false);  // it follows nobody
  }
  HideOwner();
  if (!IsServer() || !_ownerPlayer) return;
  _barrelLifespanController = &_ownerPlayer->Add<BarrelLifespanController>();
  _barrelLifespanController->Setup(*this);
}

// Needed whenever one of the two arrives: a client can receive the barrel before the player, or the player a
// second time.
void BarrelController::HideOwner() {
  _ownerPlayer = GetNetwork().FindObject(GetOwnerId());
  auto* visibility = _ownerPlayer ? _ownerPlayer->Get<VisibilityController>() : nullptr;
  if (!visibility || visibility->HasType(VisibilityType::Barrel)) return;
  const int32_t id = VisibilityInjectorController::GetNextId(GetWorld());
  visibility->InjectConfiguration({.Id = id, .Type = VisibilityType::Barrel});
  _hiding = Hold(*visibility, [id](VisibilityController& hidden) { hidden.RemoveConfiguration(id); });
}

void BarrelController::FixedUpdateLoop() {
  if (_isDestroying) return;
  if (!_ownerPlayer) HideOwner();
  if (!_ownerPlayer) return;
  if (_mainPlayerHolder) {
    // For all other players it looks like any other barrel.
    const auto* main = _mainPlayerHolder->Behaviour();
    bool isOwn = main && &main->GetObject() == _ownerPlayer.Get();
    GetObject().SetLayer(isOwn ? Layer::Default : Layer::ObstacleBombPass);
  }
  Vec3 place = _ownerPlayer->Position();
  GetObject().SetPosition({place.x, GetObject().Position().y, place.z});
}

void BarrelController::DoUnspawn() {
  constexpr float breakingSeconds = 0.5f;
  if (!IsServer() || _unspawned || _isDestroying) return;
  StopHiding();
  EndLifespan();
  RpcPrepareToDie();
  UnspawnAfterDelay(breakingSeconds);
}

void BarrelController::StopHiding() {
  _isDestroying = true;
  _hiding.Release();
  Get<Collider>()->SetTrigger(true);
  GetObject().SetLayer(Layer::Default);
}

void BarrelController::EndLifespan() {
  if (auto* lifespan = std::exchange(_barrelLifespanController, nullptr).Get()) GetWorld().Destroy(lifespan);
}

void BarrelController::OnPrepareToDie() {
  StopHiding();
  GetObject().Each<IBarrelDestroyObserver>(
      [](IBarrelDestroyObserver& observer) { observer.OnBarrelDestroyed(); });
}

int32_t BarrelLifespanController::ReduceDamage(int32_t damage, ChangeHealthOrigin origin) {
  if (damage < 1 || origin == ChangeHealthOrigin::DamageRedZone) return damage;
  End();
  return 0;
}

void BarrelLifespanController::OnTookDamage(int32_t damage, int32_t shield, ChangeHealthOrigin origin) {
  if ((damage > 0 || shield > 0) && origin != ChangeHealthOrigin::DamageRedZone) End();
}

void BarrelLifespanController::OnSpecialUsed(SkillSubCategory special) {
  using enum SkillSubCategory;
  for (SkillSubCategory revealing : {GrassRecoverySpecial, RoarGunSpecial, DashLifeSteal, JumpAttack})
    if (special == revealing) End();
}

}  // namespace Skelder
