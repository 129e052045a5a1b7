#include "input/GameInputHolder.h"

#include "engine/World.h"
#include "net/GameNetworkClient.h"
#include "services/IAnalytics.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {
// Makes no moves that the server would refuse, because the player would walk on and then slide back. After a
// long frame, the server doesn't accept a move for each missed step. It also accepts only one for each tick,
// and the client's clock can be set back.
class OwnMoves final : public GameBehaviour {
public:
  bool MayMove() {
    constexpr double longestFrame = 0.2;
    if (GetWorld().Time.LateSeconds > longestFrame || Tick() <= _last) return false;
    _last = Tick();
    return true;
  }

private:
  Skelder::Tick _last{-1};
};
}  // namespace

void GameInputHolder::OnBehaviourSet() {
  _slotErrors = {};
  if (IsLocal())
    _slotErrors = Behaviour()->OnSlotError.Connect(
        [this](InventorySlotType slot, const std::string& text) { OnSlotError(slot, text); });
}

bool GameInputHolder::ValidateInput() const {
  return IsLocal() && Behaviour()->Core().Match.Client->IsConnected();
}

bool GameInputHolder::Add(const GameInput& input, Handing handing) {
  if (handing == Handing::Repeated) return Behaviour()->AddInputInBuffer(input);
  return Behaviour()->AddInput(input, true, handing == Handing::Validate);
}

bool GameInputHolder::AddOrShake(const GameInput& input, Handing handing) {
  bool isTaken = Add(input, handing);
  if (!isTaken) OnSlotError(InventorySlotType::Special, "Not validated");
  return isTaken;
}

IMainPlayerCamera* GameInputHolder::Camera() const {
  return Behaviour()->GetWorld().FindFirst<IMainPlayerCamera>();
}

// Moving and showing

void GameInputHolder::MoveInput(Vec2 direction) {
  if (!ValidateInput()) return;
  if (!Behaviour()->IsServer() && !Behaviour()->GetObject().GetOrAdd<OwnMoves>().MayMove()) return;
  MoveGameInput move(direction, Tick());
  if (!Add(move, Handing::Repeated)) return;
  if (auto* camera = Camera()) camera->InputMove(move.MoveDir());
}

void GameInputHolder::LandingPositionInput(Vec3 position) {
  if (!ValidateInput()) return;
  Add(Skelder::LandingPositionInput(ToVector2(position)));
  if (!_analytics) return;
  _analytics->LandingMiniGameAction(Behaviour()->Core().Match.Client->MatchId(),
                                    ToVector2(Behaviour()->GetObject().Position()), ToVector2(position));
}

void GameInputHolder::LandingStickerInput(StickerType type) {
  if (ValidateInput()) Add(LandingStickerGameInput(type));
}

void GameInputHolder::StickerInput(StickerType type) {
  if (ValidateInput()) AddOrShake(StickerGameInput(type), Handing::Repeated);
}

bool GameInputHolder::UsePotionInput() {
  return ValidateInput() && Add(HealGameInput(Tick()));
}

bool GameInputHolder::UseConsumableInput(InventorySlotType slot) {
  return ValidateInput() && Add(ConsumableGameInput(Tick(), slot), Handing::Validate);
}

// Specials

Vec2 GameInputHolder::SpecialDirection(Vec2 direction) const {
  constexpr float AtRest = 0.0001f;
  return direction.SqrLength() > AtRest ? direction : ToVector2(Behaviour()->GetObject().Forward());
}

void GameInputHolder::SpecialInputDown(Vec2 direction) {
  if (ValidateInput()) AddOrShake(SpecialGameInput(SpecialDirection(direction), Tick()), Handing::Validate);
}

void GameInputHolder::SpecialInputUp(Vec2 direction, float heldSeconds) {
  if (ValidateInput())
    AddOrShake(
        SpecialUpGameInput(SpecialDirection(direction), Tick(), Ticks::TruncatedFromSeconds(heldSeconds)),
        Handing::Validate);
}

void GameInputHolder::SpecialCanceled() {
  if (ValidateInput()) AddOrShake(CancelSkillGameInput(InventorySlotType::Special), Handing::Validate);
}

// Weapons

void GameInputHolder::AimInput(Vec2 direction, InventorySlotType slot, bool isCancelling, bool canUse) {
  if (!ValidateInput() || Tick() < _lastTickAim) return;
  Add(AimGameInput(direction, slot, isCancelling, canUse), Handing::Repeated);
  _lastTickAim = Tick();
}

void GameInputHolder::AddStopAimingInput() {
  if (ValidateInput()) Add(AimHideGameInput());
}

void GameInputHolder::AddAimShootInput(Vec2 direction, InventorySlotType slot, bool canceled) {
  if (ValidateInput()) Add(AimShootGameInput(direction, slot, canceled, true));
}

void GameInputHolder::AddStopAimShootInput(InventorySlotType slot, Vec2 direction, bool canceled) {
  if (ValidateInput()) Add(AimShootCancelGameInput(slot, direction, canceled, {}, false));
}

void GameInputHolder::AddDynamicAimInput(Vec2 direction, InventorySlotType slot, bool canceled) {
  if (ValidateInput() && Tick() >= _lastTickAim) Add(AimDynamicGameInput(direction, slot, canceled, true));
}

void GameInputHolder::AddStopAimDynamicInput(InventorySlotType slot, bool canceled) {
  if (ValidateInput()) Add(AimHideDynamicGameInput(slot, canceled, {}));
}

void GameInputHolder::ShootInput(Vec2 direction, InventorySlotType slot, bool canceled) {
  if (canceled || !ValidateInput()) return;
  if (AddOrShake(ShootGameInput(Tick(), direction, slot, {}, false))) TellCameraOfShot(direction, slot);
}

bool GameInputHolder::BufferInput(Ticks delay, Vec2 direction, InventorySlotType slot, bool canceled) {
  return !canceled && ValidateInput() && AddOrShake(Skelder::BufferInput(delay, Tick(), direction, slot, {}));
}

void GameInputHolder::AutoAimInput(InventorySlotType slot) {
  if (ValidateInput()) TellCameraOfShot(Behaviour()->AddAutoAimInput(slot), slot);
}

void GameInputHolder::TellCameraOfShot(Vec2 direction, InventorySlotType slot) {
  const auto* inventory = Behaviour()->Get<GameInventoryController>();
  const SkillProfile* skill = inventory ? inventory->GetSkillInSlot(slot) : nullptr;
  auto* camera = Camera();
  if (camera && skill) camera->InputShoot(direction, skill->Category());
}

}  // namespace Skelder
