/*
 * Turns the inputs of a player into bytes and back. InputWithPayload is given the derived class,
 * walks that class's Fields and writes or reads the listed members in turn, so a payload class
 * needs little more than members, constructors and its list. Both directions use the same list, so
 * sender and receiver must have equal Fields: moving, adding or removing an entry changes the
 * bytes. The type itself isn't written by Serialize, so a receiver has to know it before it can
 * choose the class that reads the payload.
 */
#pragma once

#include <type_traits>

#include "core/StickerType.h"
#include "engine/Math.h"
#include "input/DirectionCode.h"
#include "input/GameInput.h"
#include "skills/inventory/InventorySlotType.h"

// All inputs with their payloads. `Fields` lists a payload in the order in which it is sent, which may differ
// from the order of the members. Ticks are those of the sender's game loop.
namespace Skelder {

// Has no table of names, because unknown values must be accepted: a newer client may send them. The server
// then refuses the input, and a client shows None.
enum class NotifyTeamType : uint8_t { None, Enemy, Droppable, Ground };

// Gives an input its type and reads and writes its payload. Payloads have fixed sizes, so they can't contain
// 32-bit integers, whose size varies.
template <class Self, InputType OwnType, class Base = GameInput>
class InputWithPayload : public Base {
public:
  using Base::Base;
  // Comes from the template argument, so a class that stacks a second InputWithPayload on another
  // input, such as AimShootGameInput, reports its own type and not that of its base.
  InputType GetInputType() const override { return OwnType; }
  void Serialize(ByteWriter& writer) const override {
    // The cast to Self makes the walk use the derived class's Fields. If Self declares none, as
    // with AimDynamicGameInput, the list of its base is found.
    ForEachField(static_cast<const Self&>(*this), [&]<class T>(std::string_view, const T& value) {
      // Stops the build if a listed integer is wider than two bytes. A bool or an int16_t passes.
      // Enums and classes such as Ticks pass too, because they don't count as integral, so their
      // size on the wire depends on how they are written.
      static_assert(!std::is_integral_v<T> || sizeof(T) <= 2);
      Write(writer, value);
    });
  }
  void Deserialize(ByteReader& reader) override {
    // Overwrites the listed members only; others keep the value they had before.
    ForEachField(static_cast<Self&>(*this), [&](std::string_view, auto& value) { Read(reader, value); });
  }
};

// Also the base of AimDynamicGameInput and AimShootGameInput, which send the same four fields
// under their own types. A change to Fields here changes the payload of all three.
class AimGameInput : public InputWithPayload<AimGameInput, InputType::Aim> {
public:
  AimGameInput() = default;
  AimGameInput(Vec2 aimDir, InventorySlotType slot, bool isCancelling, bool canUse)
      : AimDir(aimDir), SlotType(slot), IsCancelling(isCancelling), CanUse(canUse) {}
  void MakeFair() override;
  // True if other players would see no difference between the two aims.
  bool LooksLike(const AimGameInput& other) const {
    // The limit on the distance between unit vectors is an angle of about 8.6 degrees: aims 5
    // degrees apart are 0.087 apart and look alike, aims 10 degrees apart are 0.174 apart and
    // don't. IsCancelling and CanUse aren't compared.
    return SlotType == other.SlotType && Distance(AimDir.Normalized(), other.AimDir.Normalized()) < 0.15f;
  }

  Vec2 AimDir;
  InventorySlotType SlotType = InventorySlotType::None;
  bool IsCancelling = false, CanUse = false;
  static constexpr auto Fields =
      FieldList(Field("AimDir", &AimGameInput::AimDir), Field("SlotType", &AimGameInput::SlotType),
                Field("IsCancelling", &AimGameInput::IsCancelling), Field("CanUse", &AimGameInput::CanUse));
};

// Adds nothing but its type. Members and Fields come from AimGameInput, and so do the
// constructors, passed on through InputWithPayload.
class AimDynamicGameInput
    : public InputWithPayload<AimDynamicGameInput, InputType::AimDynamic, AimGameInput> {
public:
  using InputWithPayload::InputWithPayload;
};

// Has the same bytes as an AimDynamicGameInput with equal values, so only the type tells the two
// apart.
class AimShootGameInput : public InputWithPayload<AimShootGameInput, InputType::AimShoot, AimGameInput> {
public:
  using InputWithPayload::InputWithPayload;
};

class AimHideGameInput : public InputWithPayload<AimHideGameInput, InputType::AimHide> {
public:
  // The default argument makes this the default constructor too, so an object can be made first
  // and filled by Deserialize.
  explicit AimHideGameInput(Ticks delayToHide = {}) : DelayToHide(delayToHide) {}
  void MakeFair() override;

  Ticks DelayToHide;
  static constexpr auto Fields = FieldList(Field("DelayToHide", &AimHideGameInput::DelayToHide));
};

class AimHideDynamicGameInput : public InputWithPayload<AimHideDynamicGameInput, InputType::AimHideDynamic> {
public:
  AimHideDynamicGameInput() = default;
  AimHideDynamicGameInput(InventorySlotType slot, bool cancelled, Ticks delayToHide)
      : Cancelled(cancelled), SlotType(slot), DelayToHide(delayToHide) {}
  void MakeFair() override;

  // Unlike all other slots, this one is sent in two bytes.
  struct WideSlot {
    InventorySlotType Slot = InventorySlotType::None;
    WideSlot() = default;
    // Neither this constructor nor the conversion back is explicit, so the input's constructor can
    // pass a plain InventorySlotType and readers can use the member as one.
    WideSlot(InventorySlotType slot) : Slot(slot) {}
    operator InventorySlotType() const { return Slot; }
    // ReadFrom must take the same two bytes, or Cancelled and DelayToHide would be read from the
    // wrong place.
    void WriteTo(ByteWriter& writer) const { writer.Int16(static_cast<int16_t>(Slot)); }
    void ReadFrom(ByteReader& reader);
  };
  bool Cancelled = false;
  WideSlot SlotType;
  Ticks DelayToHide;
  // The slot goes first, although Cancelled is declared before it.
  static constexpr auto Fields = FieldList(Field("SlotType", &AimHideDynamicGameInput::SlotType),
                                           Field("Cancelled", &AimHideDynamicGameInput::Cancelled),
                                           Field("DelayToHide", &AimHideDynamicGameInput::DelayToHide));
};

class AimShootCancelGameInput : public InputWithPayload<AimShootCancelGameInput, InputType::AimShootCancel> {
public:
  AimShootCancelGameInput() = default;
  AimShootCancelGameInput(InventorySlotType slot, Vec2 direction, bool canceled, Ticks delayToHide,
                          bool buffered)
      : SlotType(slot),
        Direction(direction),
        DelayToHide(delayToHide),
        Canceled(canceled),
        Buffered(buffered) {}
  void MakeFair() override;

  InventorySlotType SlotType = InventorySlotType::None;
  Vec2 Direction;
  Ticks DelayToHide;
  bool Canceled = false, Buffered = false;
  // Canceled is sent before DelayToHide, although it is declared after it. Reordering the members
  // is harmless to the payload; reordering this list isn't.
  static constexpr auto Fields = FieldList(Field("SlotType", &AimShootCancelGameInput::SlotType),
                                           Field("Direction", &AimShootCancelGameInput::Direction),
                                           Field("Canceled", &AimShootCancelGameInput::Canceled),
                                           Field("DelayToHide", &AimShootCancelGameInput::DelayToHide),
                                           Field("Buffered", &AimShootCancelGameInput::Buffered));
};

class MoveGameInput : public InputWithPayload<MoveGameInput, InputType::Move> {
public:
  MoveGameInput() = default;
  // The direction is kept only as an AngleCode, so MoveDir gives the decoded value on the sender
  // as well, not the vector that was passed in.
  MoveGameInput(Vec2 moveDir, Tick inputTick) : Angle(moveDir.Normalized()), InputTick(inputTick) {}
  Vec2 MoveDir() const { return Angle.Direction(); }

  AngleCode Angle;
  // MoveGameInputSystem takes this as its ExecutionTick, so it decides on which step the move is
  // due.
  Tick InputTick;
  static constexpr auto Fields =
      FieldList(Field("Angle", &MoveGameInput::Angle), Field("InputTick", &MoveGameInput::InputTick));
};

class SpecialGameInput : public InputWithPayload<SpecialGameInput, InputType::Special> {
public:
  SpecialGameInput() = default;
  // Encodes the direction as it is passed, without normalizing it first as MoveGameInput does.
  SpecialGameInput(Vec2 moveDir, Tick inputTick) : Angle(moveDir), InputTick(inputTick) {}
  Vec2 MoveDir() const { return Angle.Direction(); }

  AngleCode Angle;
  Tick InputTick;
  static constexpr auto Fields =
      FieldList(Field("Angle", &SpecialGameInput::Angle), Field("InputTick", &SpecialGameInput::InputTick));
};

// Releases a special that is charged by holding its button.
class SpecialUpGameInput
    : public InputWithPayload<SpecialUpGameInput, InputType::SpecialUp, SpecialGameInput> {
public:
  SpecialUpGameInput() = default;
  // Direction and tick reach the constructor of SpecialGameInput through the constructors that
  // InputWithPayload inherits.
  SpecialUpGameInput(Vec2 moveDir, Tick inputTick, Ticks deltaTick)
      : InputWithPayload(moveDir, inputTick), DeltaTick(deltaTick) {}

  Ticks DeltaTick;
  // Extends the base's list. Without a list of its own, this class would use the inherited one,
  // and DeltaTick would not be sent.
  static constexpr auto Fields =
      FieldListWith(SpecialGameInput::Fields, Field("DeltaTick", &SpecialUpGameInput::DeltaTick));
};

class ShootGameInput : public InputWithPayload<ShootGameInput, InputType::Shoot> {
public:
  ShootGameInput() = default;
  ShootGameInput(Skelder::Tick tick, Vec2 shootDir, InventorySlotType slot, Ticks shootDelay, bool buffered)
      : Tick(tick), ShootDelay(shootDelay), Shot(shootDir), SlotType(slot), Buffered(buffered) {}
  Vec2 ShootDir() const { return Shot.Vector(); }
  void MakeFair() override;

  // The type is written with its namespace because the member has the same name and hides it
  // inside the class.
  Skelder::Tick Tick;
  Ticks ShootDelay;
  ShotCode Shot;
  // The factory looks up the weapon style in this slot to choose the system for the shot.
  InventorySlotType SlotType = InventorySlotType::None;
  bool Buffered = false;
  static constexpr auto Fields =
      FieldList(Field("Tick", &ShootGameInput::Tick), Field("ShootDelay", &ShootGameInput::ShootDelay),
                Field("Shot", &ShootGameInput::Shot), Field("SlotType", &ShootGameInput::SlotType),
                Field("Buffered", &ShootGameInput::Buffered));
};

// A shot that was released before its weapon was ready. It is fired after the wait.
class BufferInput : public InputWithPayload<BufferInput, InputType::Buffer> {
public:
  BufferInput() = default;
  BufferInput(Ticks waitTime, Skelder::Tick tick, Vec2 shootDir, InventorySlotType slot, Ticks shootDelay)
      : WaitTime(waitTime), Tick(tick), ShootDelay(shootDelay), Shot(shootDir), SlotType(slot) {}
  Vec2 ShootDir() const { return Shot.Vector(); }
  void MakeFair() override;

  Ticks WaitTime;
  Skelder::Tick Tick;
  Ticks ShootDelay;
  ShotCode Shot;
  InventorySlotType SlotType = InventorySlotType::None;
  // Apart from WaitTime, which goes first, these are the fields of ShootGameInput in the same
  // order, without Buffered.
  static constexpr auto Fields =
      FieldList(Field("WaitTime", &BufferInput::WaitTime), Field("Tick", &BufferInput::Tick),
                Field("ShootDelay", &BufferInput::ShootDelay), Field("Shot", &BufferInput::Shot),
                Field("SlotType", &BufferInput::SlotType));
};

class ConsumableGameInput : public InputWithPayload<ConsumableGameInput, InputType::Consumable> {
public:
  ConsumableGameInput() = default;
  ConsumableGameInput(Skelder::Tick tick, InventorySlotType slot) : Tick(tick), SlotType(slot) {}

  Skelder::Tick Tick;
  // Selects the system as well: the factory takes the kind of skill found in this slot.
  InventorySlotType SlotType = InventorySlotType::None;
  static constexpr auto Fields =
      FieldList(Field("Tick", &ConsumableGameInput::Tick), Field("SlotType", &ConsumableGameInput::SlotType));
};

// Names no slot, so SlotOf gives None for it.
class HealGameInput : public InputWithPayload<HealGameInput, InputType::Heal> {
public:
  explicit HealGameInput(Skelder::Tick tick = {}) : Tick(tick) {}

  Skelder::Tick Tick;
  static constexpr auto Fields = FieldList(Field("Tick", &HealGameInput::Tick));
};

class CancelSkillGameInput : public InputWithPayload<CancelSkillGameInput, InputType::CancelSkill> {
public:
  // Without an argument, the slot is the one with the value 0.
  explicit CancelSkillGameInput(InventorySlotType slot = {}) : SlotType(slot) {}

  InventorySlotType SlotType;
  static constexpr auto Fields = FieldList(Field("SlotType", &CancelSkillGameInput::SlotType));
};

// The system for this type shows the sticker through the player's ISticker components in the
// PosNotify phase.
class StickerGameInput : public InputWithPayload<StickerGameInput, InputType::Sticker> {
public:
  explicit StickerGameInput(StickerType type = {}) : Type(type) {}

  StickerType Type;
  static constexpr auto Fields = FieldList(Field("Type", &StickerGameInput::Type));
};

// Has the same payload as StickerGameInput, but its type leads to a system that works in the Logic
// phase and on the server only.
class LandingStickerGameInput : public InputWithPayload<LandingStickerGameInput, InputType::LandingSticker> {
public:
  explicit LandingStickerGameInput(StickerType type = {}) : Type(type) {}

  StickerType Type;
  static constexpr auto Fields = FieldList(Field("Type", &LandingStickerGameInput::Type));
};

class LandingPositionInput : public InputWithPayload<LandingPositionInput, InputType::LandingPosition> {
public:
  explicit LandingPositionInput(Vec2 point = {}) : Point(point) {}
  // The landing system checks Point against the map and passes this 3D form on to the player's
  // controller.
  Vec3 Position() const { return ToVector3(Point); }

  Vec2 Point;
  static constexpr auto Fields = FieldList(Field("Point", &LandingPositionInput::Point));
};

// Travels twice: from the marking player to the server, and from there to the teammates.
class NotifyTeamInput : public InputWithPayload<NotifyTeamInput, InputType::NotifyTeam> {
public:
  NotifyTeamInput() = default;
  NotifyTeamInput(Vec2 position, NotifyTeamType type) : Position(position), NotifyType(type) {}

  Vec2 Position;
  // Can hold a value outside the enum's names after Deserialize, so receivers test it before use.
  NotifyTeamType NotifyType = NotifyTeamType::None;
  static constexpr auto Fields = FieldList(Field("Position", &NotifyTeamInput::Position),
                                           Field("NotifyType", &NotifyTeamInput::NotifyType));
};

}  // namespace Skelder
