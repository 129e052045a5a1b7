#pragma once

#include "engine/Clock.h"
#include "metagame/MetagameChestCache.h"
#include "metagame/MetagameInventoryCache.h"
#include "metagame/MetagameItemCache.h"
#include "metagame/MetagameLoadoutCache.h"
#include "metagame/MetagamePlayerCache.h"
#include "protocol/authenticate_player_answer.pb.h"

namespace Skelder {

struct PlayerRecord;
class PlayerStore;

// The state of a player in the same caches that the device uses. A request changes them here in the same way
// as on the device, so a reload afterwards changes nothing.
class PlayerCaches {
public:
  PlayerCaches(const MetagameConfigCollection& config, const Clock& clock,
               const protos::AuthenticatePlayerAnswer& stored);
  void Write(protos::AuthenticatePlayerAnswer& answer) const;

  // Gives the player all rewards. Chests that the player must open are added to the shop chests.
  void Grant(const Rewards& rewards);
  // A character gets its loadout together with its first card.
  void GrantCharacter(const std::string& charId, int32_t cards);

private:
  SafeClock _now;  // must be first, because the chests use it

public:
  const MetagameConfigCollection& Config;
  MetagamePlayerCache Player;
  MetagameInventoryCache Inventory;
  MetagameChestCache Chests;
  MetagameItemCache Items;
  MetagameLoadoutCache Loadouts;

private:
  // Items that the player owns, but that the present configuration doesn't contain. They are kept for a later
  // one.
  protos::DataInventory _otherCharacters;
  protos::DataItems _otherItems;
};

// Returns the stored state. If it can't be read, throws std::runtime_error, so that nothing overwrites it.
protos::AuthenticatePlayerAnswer StateOf(const PlayerRecord& record);
// Updates the player's places in the rankings.
void Rank(PlayerStore& players, const std::string& playerId, const PlayerCaches& state);

// Chooses what is in a chest of this type that was won in this league.
Rewards OpenChest(const PlayerCaches& player, const std::string& type, int32_t league, Random& draws);

}  // namespace Skelder
