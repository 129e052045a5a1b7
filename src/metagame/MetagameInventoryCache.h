#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/PlayerPreferences.h"
#include "engine/Random.h"
#include "metagame/MetagameCache.h"
#include "metagame/MetagameConfigCollection.h"

namespace protos {
class DataCharacter;
class DataInventory;
}  // namespace protos

namespace Skelder {

// A character that the player owns.
struct MetagameCharacter {
  std::string Id;
  int32_t Level = 0;  // counts from 0, while screens count from 1
  int32_t Trophies = 0;
  int32_t League = 0;
  MetagameRarityType Rarity = MetagameRarityType::None;
  int32_t Amount = 0;  // all cards that were ever collected; upgrades don't subtract any
  bool IsNew = false;

  static MetagameCharacter From(const protos::DataCharacter& data, const MetagameCharacterConfig& config);
  static MetagameCharacter CreateNewMetagameCharacter(std::string charId, int32_t amount) {
    return {.Id = std::move(charId), .Amount = amount, .IsNew = true};
  }
};

class MetagameInventoryCache final : public MetagameCache<MetagameInventoryCache, protos::DataInventory> {
public:
  // What the device contributes: it remembers the starting characters. If it doesn't, they are drawn again.
  struct Device {
    PlayerPreferences& Preferences;
    Random& Draws;
  };
  // The backend passes no device. The starting characters then stay as they are.
  MetagameInventoryCache(const MetagameCharacterConfig& config, MetagameTrophyRoadConfig* trophyRoad,
                         std::optional<Device> device)
      : _config(config), _trophyRoad(trophyRoad), _device(device) {}

  void UpdateCache(const protos::DataInventory& data) override;
  void WriteTo(protos::DataInventory& data) const;

  std::string SelectedCharId;
  std::vector<MetagameCharacter> Characters;  // in the backend's order; each id occurs once

  bool HasCharacter(const std::string& charId) const { return Find(charId) != nullptr; }
  const MetagameCharacter* Find(const std::string& charId) const;
  // Throws std::out_of_range if the player doesn't own the character.
  const MetagameCharacter& GetMetagameCharacter(const std::string& charId) const;
  const MetagameCharacter& GetSelectedCharacter() const { return GetMetagameCharacter(SelectedCharId); }
  // The characters of all leagues up to this one that the player doesn't own.
  std::vector<std::string> CharactersToFind(int32_t league) const;
  // Whether this character has enough cards for its next level, or whether any character has. Gold doesn't
  // matter here.
  bool CanUpgrade(const MetagameCharacter& character) const;
  bool HasCharToUpgrade() const;

  void SetCharacter(std::string charId);
  void UpgradeCharacter(const std::string& charId);
  void MarkCharNotNew(const std::string& charId);
  void UpdateCharacterTrophies(int32_t delta);
  // Adds new characters. If the player owns a character already, it gets the new one's cards.
  void EarnCharacters(const std::vector<MetagameCharacter>& characters);

  // Sorts the starting characters: those that the player owns come first, then the order of choice counts.
  // Remembers the two that the trophy road will give.
  void SetupInitialCharacters();
  // Replaces the only character of a new player by the one that was chosen in the first run.
  void SetupInitialCharacter(const std::string& charId);

private:
  MetagameCharacter* FindOwned(const std::string& charId);

  const MetagameCharacterConfig& _config;
  MetagameTrophyRoadConfig* const _trophyRoad;
  const std::optional<Device> _device;
};

}  // namespace Skelder
