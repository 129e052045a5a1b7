#include "characters/PlayerProfile.h"

#include "protocol/ProtobufExtensions.h"
#include "protocol/get_player_profile_answer.pb.h"

namespace Skelder {

namespace {
std::vector<PlayerProfile::Item> ItemsOf(const protos::PlayerProfileItems& message) {
  std::vector<PlayerProfile::Item> items;
  for (const auto& item : message.items()) items.push_back({item.key(), item.level()});
  return items;
}
}  // namespace

PlayerProfile::PlayerProfile(std::string name, std::string playerId, std::string characterKey,
                             std::string teamId, int32_t score, int32_t charScore, int32_t characterLevel,
                             std::vector<Item> items)
    : Name(std::move(name)),
      PlayerId(std::move(playerId)),
      CharacterKey(std::move(characterKey)),
      TeamId(teamId.empty() ? PlayerId : std::move(teamId)),
      Score(score),
      CharScore(charScore),
      CharacterLevel(characterLevel),
      Items(std::move(items)) {}

PlayerProfile::PlayerProfile(const protos::GetPlayerProfileAnswer& answer)
    : PlayerProfile(answer.name(), answer.id(), answer.char_(), answer.teamid(), answer.score(),
                    answer.activecharscore(), answer.activecharlevel(), ItemsOf(answer.items())) {}

void PlayerProfile::Serialize(ByteWriter& writer) const {
  writer.String(Name);
  writer.String(PlayerId);
  writer.String(CharacterKey);
  writer.String(TeamId);
  writer.Int32(Score);
  writer.Int32(CharScore);
  writer.Int32(CharacterLevel);
  protos::PlayerProfileItems message;
  for (const Item& item : Items) {
    auto* entry = message.add_items();
    entry->set_key(item.Key);
    entry->set_level(item.Level);
  }
  std::string encoded = message.SerializeAsString();
  writer.BytesWithSize({reinterpret_cast<const uint8_t*>(encoded.data()), encoded.size()});
}

void PlayerProfile::Deserialize(ByteReader& reader) {
  Name = reader.String().value_or("");
  PlayerId = reader.String().value_or("");
  CharacterKey = reader.String().value_or("");
  TeamId = reader.String().value_or("");
  Score = reader.Int32();
  CharScore = reader.Int32();
  CharacterLevel = reader.Int32();
  auto items = ProtobufExtensions::ToObject<protos::PlayerProfileItems>(reader.BytesWithSize());
  Items = items ? ItemsOf(*items) : std::vector<Item>();
}

}  // namespace Skelder
