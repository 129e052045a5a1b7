#include <gtest/gtest.h>

#include "Hex.h"
#include "core/BiomeMap.h"
#include "input/GameInputs.h"
#include "net/NetworkData.h"
#include "skills/SkillProfile.h"

// The bytes on which stored files and other versions rely, with a line for each kind.
namespace Skelder {
namespace {

using enum NetworkDataType;

Bytes BagBytes(const std::function<void(NetworkData&)>& fill) {
  NetworkData bag;
  fill(bag);
  ByteWriter writer;
  bag.Serialize(writer);
  return writer.Take();
}

Bytes InputBytes(const GameInput& input) {
  return ToBytes(input.GetInputDataStruct());
}

TEST(Wire, BytesAreThoseThatOthersExpect) {
  struct Case {
    Bytes Written;
    std::string Expected;
  };
  const Case cases[] = {
      {BagBytes([](auto&) {}), "00"},
      {BagBytes([](auto& bag) { bag.template Set<int16_t>(30, Cooldown); }), "08 01 0E 1E 00"},
      {BagBytes([](auto& bag) {
         bag.template Set<float>(2.5f, Range);
         bag.template Set<uint8_t>(3, Knockback);
       }),
       "24 01 1A 03 01 0A 00 00 20 40"},
      {BagBytes([](auto& bag) { bag.template Set<bool>(true, Overall, HasLaser); }), "01 01 12 02 01 1D 01"},
      {BagBytes([](auto& bag) {
         bag.template Set<int32_t>(-2, Damage);
         bag.template Set<NetworkData::IntList>({1, 70000}, Damage);
         bag.template Set<NetworkData::FloatList>({}, Speed);
       }),
       "D0 01 02 FE FF FF FF 01 02 02 01 00 00 00 70 11 01 00 01 08 00"},
      {ToBytes(ProfileDataStruct{}), "01 00"},

      {InputBytes(AimGameInput({1, -2}, InventorySlotType::FirstWeapon, true, false)),
       "01 01 0B 00 00 80 3F 00 00 00 C0 02 01 00"},
      {InputBytes(AimHideGameInput(Ticks(12))), "02 01 02 0C 00"},
      {InputBytes(MoveGameInput({0, 1}, Tick(0x12345))), "03 01 03 BF 45 23"},
      {InputBytes(MoveGameInput({}, Tick(1))), "03 01 03 7F 01 00"},
      {InputBytes(SpecialGameInput({-1, 0}, Tick(-1))), "04 01 03 FF FF FF"},
      {InputBytes(SpecialUpGameInput({0, 1}, Tick(1), Ticks(-3))), "05 01 05 BF 01 00 FD FF"},
      {InputBytes(ShootGameInput(Tick(7), {0, 10}, InventorySlotType::SecondWeapon, Ticks(9), true)),
       "06 01 09 07 00 09 00 BF E8 03 03 01"},
      {InputBytes(ConsumableGameInput(Tick(7), InventorySlotType::FirstConsumable)), "07 01 03 07 00 05"},
      {InputBytes(StickerGameInput(StickerType::Laugh)), "08 01 01 02"},
      {InputBytes(BufferInput(Ticks(2), Tick(3), {0, 1}, InventorySlotType::ThirdWeapon, Ticks(4))),
       "09 01 0A 02 00 03 00 04 00 BF 64 00 04"},
      {InputBytes(LandingPositionInput({1, 2})), "0A 01 08 00 00 80 3F 00 00 00 40"},
      {InputBytes(CancelSkillGameInput(InventorySlotType::Special)), "0B 01 01 01"},
      {InputBytes(LandingStickerGameInput(StickerType::Friends)), "0C 01 01 03"},
      {InputBytes(AimShootGameInput({}, InventorySlotType::FirstWeapon, false, true)),
       "0D 01 0B 00 00 00 00 00 00 00 00 02 00 01"},
      {InputBytes(AimShootCancelGameInput(InventorySlotType::FirstWeapon, {1, 2}, true, Ticks(5), false)),
       "0E 01 0D 02 00 00 80 3F 00 00 00 40 01 05 00 00"},
      {InputBytes(AimDynamicGameInput({}, InventorySlotType::FirstWeapon, true, false)),
       "0F 01 0B 00 00 00 00 00 00 00 00 02 01 00"},
      {InputBytes(AimHideDynamicGameInput(InventorySlotType::SecondWeapon, true, Ticks(6))),
       "10 01 05 03 00 01 06 00"},
      {InputBytes(HealGameInput(Tick(258))), "11 01 02 02 01"},
      {InputBytes(NotifyTeamInput({1, 2}, NotifyTeamType::Ground)), "12 01 09 00 00 80 3F 00 00 00 40 03"},

      // The map is four units wide with cells of 2. There is water with the number 5 in the upper left, and
      // otherwise grass.
      {WriteBiomeMap(BiomeMap(4, 2,
                              [](const BoundBox& box) {
                                return box.Left < 0 && box.Up > 0 ? BiomeCell{BiomeType::Water, 5}
                                                                  : BiomeCell{BiomeType::GrassDefault};
                              })),
       "00 00 80 40 00 00 00 40 00 01 01 05 01 04 00 01 04 00 01 04 00"},
  };
  for (const Case& c : cases) EXPECT_EQ(Hex(c.Written), c.Expected);
}

}  // namespace
}  // namespace Skelder
