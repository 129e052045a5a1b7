#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/Bytes.h"
#include "engine/Fields.h"
#include "engine/Tick.h"

// An input: one thing that a player or a bot wants to do, in the compact form in which it is sent. A
// GameInputSystem carries it out.
namespace Skelder {

enum class InputType : uint8_t {
  None,
  Aim,
  AimHide,
  Move,
  Special,
  SpecialUp,
  Shoot,
  Consumable,
  Sticker,
  Buffer,
  LandingPosition,
  CancelSkill,
  LandingSticker,
  AimShoot,
  AimShootCancel,
  AimDynamic,
  AimHideDynamic,
  Heal,
  NotifyTeam,
};
constexpr auto EnumTable(InputType) {
  using enum InputType;
  return EnumNames<InputType>({{"None", None},
                               {"Aim", Aim},
                               {"AimHide", AimHide},
                               {"Move", Move},
                               {"Special", Special},
                               {"SpecialUp", SpecialUp},
                               {"Shoot", Shoot},
                               {"Consumable", Consumable},
                               {"Sticker", Sticker},
                               {"Buffer", Buffer},
                               {"LandingPosition", LandingPosition},
                               {"CancelSkill", CancelSkill},
                               {"LandingSticker", LandingSticker},
                               {"AimShoot", AimShoot},
                               {"AimShootCancel", AimShootCancel},
                               {"AimDynamic", AimDynamic},
                               {"AimHideDynamic", AimHideDynamic},
                               {"Heal", Heal},
                               {"NotifyTeam", NotifyTeam}});
}

// An input as it is sent: its type and its payload.
struct InputDataStruct {
  Skelder::InputType InputType = InputType::None;
  Bytes Data;

  bool operator==(const InputDataStruct&) const = default;
  static constexpr auto Fields =
      FieldList(Field("InputType", &InputDataStruct::InputType), Field("Data", &InputDataStruct::Data));
};

class GameInput {
public:
  virtual ~GameInput() = default;

  virtual void Serialize(ByteWriter& writer) const = 0;
  // Throws WireError if the payload ends early. Extra bytes are ignored.
  virtual void Deserialize(ByteReader& reader) = 0;
  virtual InputType GetInputType() const = 0;
  // Corrects values that only a forged input can have: directions longer than 1, long delays, and the claim
  // that a weapon has been used already.
  virtual void MakeFair() {}

  // True if the server passes the input on to the other clients that see the player.
  bool IsBroadcastable() const;
  // 0 is the reliable channel. Channel 1 may lose the input.
  int32_t GetSendChannelType() const;
  InputDataStruct GetInputDataStruct() const;
  // The input's type and values as text for the log.
  std::string Describe() const;
  // How the payloads of all inputs are written. Client and server must have the same.
  static std::string WireForms();
};

// Restores an input that was received. Its ticks become the full ticks closest to `now`, and a special counts
// as used now. Throws WireError for an unknown type, slot or kind, and for a payload that ends early.
std::unique_ptr<GameInput> CreateGameInput(const InputDataStruct& data, Tick now);

}  // namespace Skelder
