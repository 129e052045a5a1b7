#pragma once

#include "engine/Clock.h"
#include "metagame/MetagameChestCache.h"
#include "metagame/MetagameInventoryCache.h"
#include "metagame/MetagameItemCache.h"
#include "metagame/MetagameLoadoutCache.h"
#include "metagame/MetagamePlayerCache.h"
#include "protocol/authenticate_player_answer.pb.h"

namespace Skelder {

// One player's state in the very caches that the device holds: what a request changes here is what it has
// changed there, so that a reload after it changes nothing.
class PlayerCaches {
public:
  PlayerCaches(const MetagameConfigCollection& config, const Clock& clock,
               const protos::AuthenticatePlayerAnswer& stored);
  void Write(protos::AuthenticatePlayerAnswer& answer) const;

  // Gives everything but the chests to open: those wait among the shop chests.
  void Grant(const Rewards& rewards);
  // Characters get their loadout with their first card.
  void GrantCharacter(const std::string& charId, int32_t cards);

private:
  SafeClock _now;  // first: the chests look at it

public:
  const MetagameConfigCollection& Config;
  MetagamePlayerCache Player;
  MetagameInventoryCache Inventory;
  MetagameChestCache Chests;
  MetagameItemCache Items;
  MetagameLoadoutCache Loadouts;

private:
  // Items that the player owns but this configuration doesn't know. The next one may know them again.
  protos::DataInventory _otherCharacters;
  protos::DataItems _otherItems;
};

// Draws the content of a chest of this type that was won in this league.
Rewards OpenChest(const PlayerCaches& player, const std::string& type, int32_t league, Random& draws);

}  // namespace Skelder
