#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/Bytes.h"
#include "engine/Fields.h"
#include "engine/Tick.h"

// One thing that a player or a bot wants to do, as small as it travels. A GameInputSystem carries it out.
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

// The form in which an input travels: its type and its payload.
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
  // Throws WireError; bytes beyond the payload don't matter.
  virtual void Deserialize(ByteReader& reader) = 0;
  virtual InputType GetInputType() const = 0;
  // Takes out what only a forged input holds: directions longer than 1, long delays, and the word that a
  // weapon has been used already.
  virtual void MakeFair() {}

  // Whether the server passes it on to the others who see the player.
  bool IsBroadcastable() const;
  // 0 is the reliable channel, 1 the one that may lose it.
  int32_t GetSendChannelType() const;
  InputDataStruct GetInputDataStruct() const;
  // Its type and values in words, for the developers' log.
  std::string Describe() const;
};

// The input that was packed; its ticks are widened to those nearest to `now`, and a special is one of now.
// Throws WireError for a type that no input has and for a payload that ends early or holds an unknown slot or
// kind.
std::unique_ptr<GameInput> CreateGameInput(const InputDataStruct& data, Tick now);

}  // namespace Skelder
