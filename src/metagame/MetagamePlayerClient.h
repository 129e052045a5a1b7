#pragma once

#include <functional>
#include <string>

#include "metagame/MetagameCacheCollection.h"
#include "metagame/MetagameClientQueue.h"
#include "metagame/MetagameLoginClient.h"
#include "metagame/Reward.h"

// Changes the player's profile and characters and claims the trophy road. Each call changes the caches
// first and asks the backend then; nothing is taken back but by the next reload. Every callback may be left
// out.
namespace Skelder {

class MetagamePlayerClient {
public:
  MetagamePlayerClient(MetagameClientQueue& queue, std::shared_ptr<MetagamePlayerCache> player,
                       std::shared_ptr<MetagameInventoryCache> inventory)
      : _queue(queue), _player(std::move(player)), _inventory(std::move(inventory)) {}

  void ChangePlayerName(const std::string& name, Done success = {}, CodeCallback failure = {});
  void ChangePlayerChar(const std::string& newCharId, Done success = {}, CodeCallback failure = {});
  // Gems for the gold that is missing.
  void ExchangeCurrency(int32_t gemsCost, int32_t missingGold, Done success = {}, CodeCallback failure = {});

  // Answered by the offline backend only.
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
  // `charId` is the character that the step unlocks, if any. Giving the rewards is the caller's work.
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
  // A cheat: the backend gives all characters; those owned gain a level here at once.
  void UnlockAllCharacters(Done success = {}, Done failure = {});

private:
  MetagameClientQueue& _queue;
  std::shared_ptr<MetagamePlayerCache> _player;
  std::shared_ptr<MetagameInventoryCache> _inventory;
};

}  // namespace Skelder
