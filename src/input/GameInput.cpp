#include "input/GameInput.h"

#include <algorithm>
#include <string>

#include "characters/MovementRules.h"
#include "input/GameInputs.h"

namespace Skelder {

namespace {

constexpr int32_t Reliable = 0, Unreliable = 1;
constexpr bool Broadcast = true;

template <class T>
std::unique_ptr<GameInput> Make() {
  return std::make_unique<T>();
}

// Only what repeats may be lost.
struct InputKind {
  InputType Type;
  std::unique_ptr<GameInput> (*Create)();
  bool Broadcastable;
  int32_t Channel;
};
constexpr InputKind Kinds[] = {
    {InputType::Aim, Make<AimGameInput>, Broadcast, Unreliable},
    {InputType::AimHide, Make<AimHideGameInput>, Broadcast, Reliable},
    {InputType::Move, Make<MoveGameInput>, !Broadcast, Unreliable},
    {InputType::Special, Make<SpecialGameInput>, Broadcast, Reliable},
    {InputType::SpecialUp, Make<SpecialUpGameInput>, Broadcast, Reliable},
    {InputType::Shoot, Make<ShootGameInput>, Broadcast, Reliable},
    {InputType::Consumable, Make<ConsumableGameInput>, !Broadcast, Reliable},
    {InputType::Sticker, Make<StickerGameInput>, Broadcast, Reliable},
    {InputType::Buffer, Make<BufferInput>, !Broadcast, Reliable},
    {InputType::LandingPosition, Make<LandingPositionInput>, !Broadcast, Reliable},
    {InputType::CancelSkill, Make<CancelSkillGameInput>, Broadcast, Reliable},
    {InputType::LandingSticker, Make<LandingStickerGameInput>, !Broadcast, Reliable},
    {InputType::AimShoot, Make<AimShootGameInput>, Broadcast, Unreliable},
    {InputType::AimShootCancel, Make<AimShootCancelGameInput>, Broadcast, Reliable},
    {InputType::AimDynamic, Make<AimDynamicGameInput>, Broadcast, Unreliable},
    {InputType::AimHideDynamic, Make<AimHideDynamicGameInput>, Broadcast, Reliable},
    {InputType::Heal, Make<HealGameInput>, !Broadcast, Reliable},
    {InputType::NotifyTeam, Make<NotifyTeamInput>, !Broadcast, Reliable},
};

const InputKind& KindOf(InputType type) {
  for (const InputKind& kind : Kinds)
    if (kind.Type == type) return kind;
  throw WireError("no input of type " + std::to_string(static_cast<int>(type)));
}

}  // namespace

bool GameInput::IsBroadcastable() const {
  return KindOf(GetInputType()).Broadcastable;
}

int32_t GameInput::GetSendChannelType() const {
  return KindOf(GetInputType()).Channel;
}

InputDataStruct GameInput::GetInputDataStruct() const {
  ByteWriter writer;
  Serialize(writer);
  return {GetInputType(), writer.Take()};
}

std::unique_ptr<GameInput> CreateGameInput(const InputDataStruct& data, Tick now) {
  auto input = KindOf(data.InputType).Create();
  ByteReader reader(data.Data, now);
  input->Deserialize(reader);
  if (auto* special = dynamic_cast<SpecialGameInput*>(input.get())) special->InputTick = now;
  return input;
}

void AimGameInput::MakeFair() {
  AimDir = Limited(AimDir, 1);
}

namespace {
// Shots that wait longer could be saved up and fired all at once.
Ticks FairDelay(Ticks delay) {
  return std::clamp(delay, Ticks(0), Ticks(12));
}
}  // namespace

void AimHideGameInput::MakeFair() {
  DelayToHide = FairDelay(DelayToHide);
}

void AimHideDynamicGameInput::MakeFair() {
  DelayToHide = FairDelay(DelayToHide);
}

void AimShootCancelGameInput::MakeFair() {
  Direction = Limited(Direction, 1);
  DelayToHide = FairDelay(DelayToHide);
  Buffered = false;
}

void ShootGameInput::MakeFair() {
  Shot.Limit();
  ShootDelay = FairDelay(ShootDelay);
  Buffered = false;
}

void BufferInput::MakeFair() {
  Shot.Limit();
  ShootDelay = FairDelay(ShootDelay);
}

void AimHideDynamicGameInput::WideSlot::ReadFrom(ByteReader& reader) {
  int16_t slot = reader.Int16();
  Slot = static_cast<InventorySlotType>(slot);
  if (slot != static_cast<int16_t>(Slot) || !IsKnown(Slot))
    throw WireError("an unknown slot: " + std::to_string(slot));
}

}  // namespace Skelder
