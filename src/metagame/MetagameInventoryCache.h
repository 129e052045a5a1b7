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

// A character the player owns.
struct MetagameCharacter {
  std::string Id;
  int32_t Level = 0;  // from 0; screens show one more
  int32_t Trophies = 0;
  int32_t League = 0;
  MetagameRarityType Rarity = MetagameRarityType::None;
  int32_t Amount = 0;  // cards ever collected: an upgrade takes none away
  bool IsNew = false;

  static MetagameCharacter From(const protos::DataCharacter& data, const MetagameCharacterConfig& config);
  static MetagameCharacter CreateNewMetagameCharacter(std::string charId, int32_t amount) {
    return {.Id = std::move(charId), .Amount = amount, .IsNew = true};
  }
};

class MetagameInventoryCache final : public MetagameCache<MetagameInventoryCache, protos::DataInventory> {
public:
  // The device remembers the starting characters, or else they are drawn anew.
  struct Device {
    PlayerPreferences& Preferences;
    Random& Draws;
  };
  // Where there is no device, on the backend, the starting characters are left alone.
  MetagameInventoryCache(const MetagameCharacterConfig& config, MetagameTrophyRoadConfig* trophyRoad,
                         std::optional<Device> device)
      : _config(config), _trophyRoad(trophyRoad), _device(device) {}

  void UpdateCache(const protos::DataInventory& data) override;
  void WriteTo(protos::DataInventory& data) const;

  std::string SelectedCharId;
  std::vector<MetagameCharacter> Characters;  // in the backend's order, each id once

  bool HasCharacter(const std::string& charId) const { return Find(charId) != nullptr; }
  const MetagameCharacter* Find(const std::string& charId) const;
  // Throws std::out_of_range for a character that the player doesn't own.
  const MetagameCharacter& GetMetagameCharacter(const std::string& charId) const;
  const MetagameCharacter& GetSelectedCharacter() const { return GetMetagameCharacter(SelectedCharId); }
  // Whether a character, or any of them, has the cards for its next level. Gold is not considered.
  bool CanUpgrade(const MetagameCharacter& character) const;
  bool HasCharToUpgrade() const;

  void SetCharacter(std::string charId);
  void UpgradeCharacter(const std::string& charId);
  void MarkCharNotNew(const std::string& charId);
  void UpdateCharacterTrophies(int32_t delta);
  // Their cards are added to those of a character that is owned already.
  void EarnCharacters(const std::vector<MetagameCharacter>& characters);

  // Orders the starting characters (owned ones first, then as they were chosen) and remembers which two the
  // trophy road will give.
  void SetupInitialCharacters();
  // The first run's choice: the one character of a new player becomes this one.
  void SetupInitialCharacter(const std::string& charId);

private:
  MetagameCharacter* FindOwned(const std::string& charId);

  const MetagameCharacterConfig& _config;
  MetagameTrophyRoadConfig* const _trophyRoad;
  const std::optional<Device> _device;
};

}  // namespace Skelder
