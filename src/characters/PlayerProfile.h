#pragma once

#include <string>
#include <vector>

#include "net/BaseProfile.h"

namespace protos {
class GetPlayerProfileAnswer;
}

namespace Skelder {

// Describes a player: a person, a bot or a guard.
class PlayerProfile final : public BaseProfile {
public:
  std::string Name;
  std::string PlayerId;      // public id; random for bots and guards
  std::string CharacterKey;  // in the characters' configuration
  std::string TeamId;
  int32_t Score = 0;      // the player's trophies
  int32_t CharScore = 0;  // the trophies of the character that is played
  int32_t CharacterLevel = 0;
  struct Item {
    std::string Key;
    int32_t Level = 0;
    bool operator==(const Item&) const = default;
  };
  std::vector<Item> Items;  // the items of the loadout

  PlayerProfile() = default;
  // A player without a team id is alone in its team.
  PlayerProfile(std::string name, std::string playerId, std::string characterKey, std::string teamId,
                int32_t score, int32_t charScore, int32_t characterLevel, std::vector<Item> items = {});
  explicit PlayerProfile(const ProfileDataStruct& data) { SetProfileData(data); }
  explicit PlayerProfile(const protos::GetPlayerProfileAnswer& answer);

  void Serialize(ByteWriter& writer) const override;
  void Deserialize(ByteReader& reader) override;
};

}  // namespace Skelder
