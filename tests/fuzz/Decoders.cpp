#include "Decoders.h"

#include <stdexcept>

#include "core/BiomeMap.h"
#include "input/GameInputs.h"
#include "net/NetworkData.h"
#include "services/SaveDocument.h"
#include "skills/SkillProfile.h"

namespace Skelder {

namespace {

void Expect(bool holds, const char* what) {
  if (!holds) throw std::logic_error(what);
}

Bytes Write(const NetworkData& bag) {
  ByteWriter writer;
  bag.Serialize(writer);
  return writer.Take();
}
NetworkData ReadBag(std::span<const uint8_t> bytes) {
  ByteReader reader(bytes);
  NetworkData bag;
  bag.Deserialize(reader);
  return bag;
}
NetworkData SomeBag() {
  using enum NetworkDataType;
  NetworkData bag;
  bag.Set<uint8_t>(2, Category);
  bag.Set<uint8_t>(3, Rarity);
  bag.Set<int16_t>(1000, Cooldown);
  bag.Set<int16_t>(500, NextAvailableTick);
  bag.Set<int32_t>(70000, Heal);
  bag.Set<float>(2.5f, Range);
  bag.Set<bool>(true, Overall, HasLaser);
  bag.Set<NetworkData::IntList>({1, 2}, Damage);
  bag.Set<NetworkData::FloatList>({1, 2}, Speed);
  return bag;
}

std::vector<Bytes> BagSeeds() {
  return {Write(SomeBag())};
}

void RunAttributes(std::span<const uint8_t> bytes) {
  Bytes written = Write(ReadBag(bytes));
  Expect(Write(ReadBag(written)) == written, "attributes changed by writing and reading");
}

// Reads them in the same way as a server.
void RunInputs(std::span<const uint8_t> bytes) {
  const Tick now(70000);
  for (const InputDataStruct& data : ToValue<std::vector<InputDataStruct>>(bytes)) {
    auto input = CreateGameInput(data, now);
    InputDataStruct written = input->GetInputDataStruct();
    Expect(CreateGameInput(written, now)->GetInputDataStruct() == written,
           "an input changed by writing and reading");
  }
}
std::vector<Bytes> InputSeeds() {
  std::vector<InputDataStruct> all;
  for (const auto& entry : EnumTable(InputType{}))
    if (entry.Value != InputType::None)
      all.push_back(CreateGameInput({entry.Value, Bytes(16)}, {})->GetInputDataStruct());
  return {ToBytes(all)};
}

void RunProfile(std::span<const uint8_t> bytes) {
  const Tick now(70000);
  SkillProfile profile({{bytes.begin(), bytes.end()}}, now);
  ProfileDataStruct written = profile.GetProfileData(now);
  Expect(SkillProfile(written, now).GetProfileData(now) == written,
         "a profile changed by writing and reading");
  profile.SetCooldownBasedOnNextAvailableTick(now);
  profile.Use(now, 128);
  profile.CanUse(now);
}

void RunBiomeMap(std::span<const uint8_t> bytes) {
  BiomeMap map = ReadBiomeMap(bytes);
  for (float at : {-1e30f, -100.f, 0.f, 0.5f, 1e30f}) map.GetValue(at, -at);
  // The time depends on the precision. Arenas have no higher precision than this.
  if (map.BoxSize() < 1000 && map.Precision() >= 0.5f)
    map.SetValue({BiomeType::GrassDefault}, {-5, 5, 5, -5});
  Bytes written = WriteBiomeMap(map);
  Expect(WriteBiomeMap(ReadBiomeMap(written)) == written, "a map changed by writing and reading");
}
std::vector<Bytes> BiomeMapSeeds() {
  return {WriteBiomeMap(BiomeMap(16, 1, [](const BoundBox& box) {
    return box.Left * box.Up > 9 ? BiomeCell{BiomeType::Water, 5} : BiomeCell{BiomeType::GrassDefault};
  }))};
}

void RunSaveDocument(std::span<const uint8_t> bytes) {
  const Bytes written = Vorn::SaveDocument::FromRawBytes(bytes).ToRawBytes();
  Expect(Vorn::SaveDocument::FromRawBytes(written).ToRawBytes() == written,
         "a save document changed by writing and reading");
}
std::vector<Bytes> SaveDocumentSeeds() {
  const Vorn::SaveObject fox{{"name", "Fox"}, {"level", 3.5}, {"owned", true}};
  return {Vorn::SaveDocument{{{"animals", Vorn::SaveArray{fox, fox}}}}.ToRawBytes()};
}

constexpr Decoder All[] = {
    {"Attributes", RunAttributes, BagSeeds},
    {"Inputs", RunInputs, InputSeeds},
    {"Profile", RunProfile, BagSeeds},
    {"BiomeMap", RunBiomeMap, BiomeMapSeeds},
    {"SaveDocument", RunSaveDocument, SaveDocumentSeeds},
};

}  // namespace

std::span<const Decoder> Decoders() {
  return All;
}

}  // namespace Skelder
