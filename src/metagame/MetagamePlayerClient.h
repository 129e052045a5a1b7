#pragma once

#include <functional>
#include <string>

#include "metagame/MetagameCacheCollection.h"
#include "metagame/MetagameClientQueue.h"
#include "metagame/MetagameLoginClient.h"
#include "metagame/Reward.h"

// Changes the player's profile and characters, and claims rewards of the trophy road. Each call first changes
// the caches and then asks the backend. If the backend refuses, only the next reload takes the change back.
// All callbacks may be empty.
namespace Skelder {

class MetagamePlayerClient {
public:
  MetagamePlayerClient(MetagameClientQueue& queue, std::shared_ptr<MetagamePlayerCache> player,
                       std::shared_ptr<MetagameInventoryCache> inventory)
      : _queue(queue), _player(std::move(player)), _inventory(std::move(inventory)) {}

  void ChangePlayerName(const std::string& name, Done success = {}, CodeCallback failure = {});
  void ChangePlayerChar(const std::string& newCharId, Done success = {}, CodeCallback failure = {});
  // Pays gems for the missing gold.
  void ExchangeCurrency(int32_t gemsCost, int32_t missingGold, Done success = {}, CodeCallback failure = {});

  // Only the offline backend answers this.
  void CompleteTutorialStep(Done success = {}, CodeCallback failure = {});
  void CompleteTutorial(Done success = {}, CodeCallback failure = {});
  void ResetTutorialLocal() { _player->ResetTutorial(); }

private:
  MetagameClientQueue& _queue;
  std::shared_ptr<MetagamePlayerCache> _player;
  std::shared_ptr<MetagameInventoryCache> _inventory;
};

class MetagameTrophyRoadClient {
public:
  explicit MetagameTrophyRoadClient(MetagameClientQueue& queue) : _queue(queue) {}
  // `charId` is the character that this step unlocks, or empty. The caller gives the rewards to the player.
  void CollectReward(const std::string& charId, std::function<void(const Rewards&)> success = {},
                     CodeCallback failure = {});

private:
  MetagameClientQueue& _queue;
};

class MetagameInventoryClient {
public:
  MetagameInventoryClient(MetagameClientQueue& queue, std::shared_ptr<MetagamePlayerCache> player,
                          std::shared_ptr<MetagameInventoryCache> inventory)
      : _queue(queue), _player(std::move(player)), _inventory(std::move(inventory)) {}

  void MarkCharNotNew(const std::string& charId);
  void UpgradeCharacterLevel(const std::string& charId, int32_t goldCost, Done success = {},
                             CodeCallback failure = {});
  // A cheat for testers. The backend gives the player all characters; here, the characters that the player
  // already owns gain a level at once.
  void UnlockAllCharacters(Done success = {}, Done failure = {});

private:
  MetagameClientQueue& _queue;
  std::shared_ptr<MetagamePlayerCache> _player;
  std::shared_ptr<MetagameInventoryCache> _inventory;
};

}  // namespace Skelder
