#include <gtest/gtest.h>

#include "Hex.h"
#include "engine/Log.h"
#include "net/NetworkData.h"
#include "skills/SkillProfile.h"

namespace Skelder {
namespace {

using enum NetworkDataType;

std::string Written(const NetworkData& bag) {
  ByteWriter writer;
  bag.Serialize(writer);
  return Hex(writer.Data());
}
NetworkData ReadBag(const Bytes& bytes) {
  NetworkData bag;
  ByteReader reader(bytes);
  bag.Deserialize(reader);
  return bag;
}

TEST(NetworkData, KeepsTypesApartAndKeysInTheirFirstPlace) {
  NetworkData bag;
  bag.Set<int16_t>(1, Damage);
  bag.Set<int16_t>(2, Heal);
  bag.Set<float>(7, Damage);
  bag.Set<int16_t>(3, Damage);
  EXPECT_EQ(bag.Get<int16_t>(Damage), 3);
  EXPECT_EQ(bag.Get<float>(Damage), 7);
  EXPECT_EQ(Written(bag), "28 02 02 03 00 06 02 00 01 02 00 00 E0 40");
  EXPECT_EQ(bag.Get<uint8_t>(Damage), 0);
  EXPECT_FALSE(bag.Has<uint8_t>(Damage));
  EXPECT_EQ(bag.Get<NetworkData::IntList>(Damage), nullptr);

  EXPECT_FALSE(bag.Has<bool>(Overall, HasLaser));
  EXPECT_THROW(bag.Get<bool>(Overall, HasLaser), std::out_of_range);
  bag.Set<bool>(true, Overall, HasLaser);
  EXPECT_TRUE(bag.Get<bool>(Overall, HasLaser));
}

TEST(NetworkData, ReadsWhatItKnowsNotAndRefusesWhatCannotBe) {
  // A key from a newer version is kept and written again.
  EXPECT_EQ(Written(ReadBag({0x04, 1, 200, 9})), "04 01 C8 09");
  EXPECT_EQ(Written(ReadBag({0x04, 0})), "00");
  Bytes deep;
  for (int i = 0; i < 100000; i++) deep.insert(deep.end(), {1, 1, 0});
  for (const Bytes& bad : {Bytes{}, Bytes{0x08, 1, 14, 30}, Bytes{0x04, 2, 1, 9, 1, 9},
                           Bytes{0x40, 1, 2, 255, 0}, Bytes{0x20, 1, 10, 0, 0, 0x80, 0x7F}, deep})
    EXPECT_THROW(ReadBag(bad), WireError);
  NetworkData bag;
  bag.Set<NetworkData::IntList>(NetworkData::IntList(256), Damage);
  EXPECT_THROW(Written(bag), std::length_error);
}

SkillProfile Skill(std::optional<int16_t> cooldown) {
  NetworkData bag;
  bag.Set<uint8_t>(static_cast<uint8_t>(SkillCategory::Gun), Category);
  bag.Set<uint8_t>(static_cast<uint8_t>(SkillRarity::Epic), Rarity);
  if (cooldown) bag.Set<int16_t>(*cooldown, Cooldown);
  return SkillProfile(std::move(bag));
}

TEST(SkillProfile, CoolsDown) {
  for (auto [reduction, next] : {std::pair{0, 160}, {128, 130}, {255, 100}}) {
    SkillProfile skill = Skill(1000);
    EXPECT_TRUE(skill.CanUse(Tick(100)));
    skill.Use(Tick(100), static_cast<uint8_t>(reduction));
    EXPECT_EQ(skill.RemainingTimeFromLastUse(), Tick(next));
    EXPECT_FALSE(skill.CanUse(Tick(next)));
    EXPECT_TRUE(skill.CanUse(Tick(next + 1)));
  }
  SkillProfile skill = Skill(1000);
  skill.SetTick(Tick(175));
  skill.SetCooldownBasedOnNextAvailableTick(Tick(100));
  EXPECT_EQ(skill.SkillData.Get<int16_t>(Cooldown), 1250);
  skill.SetCooldownBasedOnNextAvailableTick(Tick(200));
  EXPECT_EQ(skill.SkillData.Get<int16_t>(Cooldown), 0);

  SkillProfile always = Skill({});
  always.Use(Tick(100), 0);
  EXPECT_TRUE(always.CanUse(Tick(100)));
}

TEST(SkillProfile, TravelsWithItsCooldownPastTheWrapOfTicks) {
  SkillProfile skill = Skill(1000);
  skill.Use(Tick(65530), 0);
  SkillProfile read(skill.GetProfileData(Tick(65530)), Tick(65520));
  EXPECT_EQ(read.RemainingTimeFromLastUse(), Tick(65590));
  EXPECT_EQ(read.Category(), SkillCategory::Gun);
  EXPECT_EQ(read.Rarity(), SkillRarity::Epic);
  // A deadline in the past must not look like one in the future nine minutes later.
  EXPECT_TRUE(SkillProfile(skill.GetProfileData(Tick(100000)), Tick(100000)).CanUse(Tick(100001)));
}

TEST(SkillProfile, TakesAnUnknownRarityForNone) {
  NetworkData bag;
  bag.Set<uint8_t>(77, Rarity);
  int lines = 0;
  LogCapture log([&](LogLevel, std::string_view) { lines++; });
  EXPECT_EQ(SkillProfile(bag).Rarity(), SkillRarity::None);
  EXPECT_EQ(lines, 1);
}

}  // namespace
}  // namespace Skelder
