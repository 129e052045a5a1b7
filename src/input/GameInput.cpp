#include "input/GameInput.h"

#include <algorithm>
#include <string>

#include "characters/MovementRules.h"
#include "engine/net/ValueText.h"
#include "engine/net/WireForm.h"
#include "input/GameInputs.h"

namespace Skelder {

// How the log writes the compact forms.
static std::string TextOf(const AngleCode& angle) {
  return TextOf(angle.Direction());
}
static std::string TextOf(const ShotCode& shot) {
  return TextOf(shot.Vector());
}
static std::string TextOf(const AimHideDynamicGameInput::WideSlot& slot) {
  return std::string(NameOf(slot.Slot));
}

namespace {

constexpr int32_t Reliable = 0, Unreliable = 1;
constexpr bool Broadcast = true;

// Only inputs that are sent again and again use the unreliable channel.
struct InputKind {
  InputType Type;
  bool Broadcastable;
  int32_t Channel;
  std::unique_ptr<GameInput> (*Create)();
  std::string (*Describe)(const GameInput&);
  void (*AddForm)(std::string&);
};
template <class Input>
constexpr InputKind Kind(InputType type, bool isBroadcastable, int32_t channel) {
  return {type,
          isBroadcastable,
          channel,
          []() -> std::unique_ptr<GameInput> { return std::make_unique<Input>(); },
          [](const GameInput& input) { return TextOf(static_cast<const Input&>(input)); },
          AddWireForm<Input>};
}
constexpr InputKind Kinds[] = {
    Kind<AimGameInput>(InputType::Aim, Broadcast, Unreliable),
    Kind<AimHideGameInput>(InputType::AimHide, Broadcast, Reliable),
    Kind<MoveGameInput>(InputType::Move, !Broadcast, Unreliable),
    Kind<SpecialGameInput>(InputType::Special, Broadcast, Reliable),
    Kind<SpecialUpGameInput>(InputType::SpecialUp, Broadcast, Reliable),
    Kind<ShootGameInput>(InputType::Shoot, Broadcast, Reliable),
    Kind<ConsumableGameInput>(InputType::Consumable, !Broadcast, Reliable),
    Kind<StickerGameInput>(InputType::Sticker, Broadcast, Reliable),
    Kind<BufferInput>(InputType::Buffer, !Broadcast, Reliable),
    Kind<LandingPositionInput>(InputType::LandingPosition, !Broadcast, Reliable),
    Kind<CancelSkillGameInput>(InputType::CancelSkill, Broadcast, Reliable),
    Kind<LandingStickerGameInput>(InputType::LandingSticker, !Broadcast, Reliable),
    Kind<AimShootGameInput>(InputType::AimShoot, Broadcast, Unreliable),
    Kind<AimShootCancelGameInput>(InputType::AimShootCancel, Broadcast, Reliable),
    Kind<AimDynamicGameInput>(InputType::AimDynamic, Broadcast, Unreliable),
    Kind<AimHideDynamicGameInput>(InputType::AimHideDynamic, Broadcast, Reliable),
    Kind<HealGameInput>(InputType::Heal, !Broadcast, Reliable),
    Kind<NotifyTeamInput>(InputType::NotifyTeam, !Broadcast, Reliable),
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

std::string GameInput::Describe() const {
  return std::string(NameOf(GetInputType())) + " " + KindOf(GetInputType()).Describe(*this);
}

std::string GameInput::WireForms() {
  std::string text;
  for (const InputKind& kind : Kinds) kind.AddForm(text);
  return text;
}

std::unique_ptr<GameInput> CreateGameInput(const InputDataStruct& data, Tick now) {
  auto input = KindOf(data.InputType).Create();
  ByteReader reader(data.Data, now);
  input->Deserialize(reader);
  if (data.InputType == InputType::Special || data.InputType == InputType::SpecialUp)
    static_cast<SpecialGameInput&>(*input).InputTick = now;
  return input;
}

void AimGameInput::MakeFair() {
  AimDir = Limited(AimDir, 1);
}

namespace {
// Limits the delay. Otherwise a cheat could save up shots and fire them all at once.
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
