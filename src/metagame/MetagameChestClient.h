#pragma once

#include "metagame/MetagameItemClient.h"

namespace Skelder {

// The contents of an opened chest. The amounts of characters and items are the cards won.
struct MetagameChestContent {
  std::string ChestType;
  std::vector<MetagameCharacter> Characters;
  int32_t Gold = 0;
  int32_t Gems = 0;
  std::vector<MetagameItem> Items;
};

class MetagameChestClient {
public:
  using Opened = std::function<void(const MetagameChestContent&)>;

  MetagameChestClient(MetagameClientQueue& queue, const MetagameCacheCollection& caches,
                      std::shared_ptr<MetagameConfigCollection> config)
      : _queue(queue), _caches(caches), _config(std::move(config)) {}

  // One chest at a time.
  void UnlockMatchChest(int32_t chestId, Done success = {}, CodeCallback failure = {}) const;
  // `gemCost` is what the time left costs, 0 once it is over. A refusal drops the connection: the reload
  // brings chest and gems back.
  void OpenMatchChest(int32_t chestId, const std::string& chestType, int32_t gemCost, Opened success = {},
                      CodeCallback failure = {}) const;
  // The first of those that were bought.
  void OpenShopChest(const std::string& chestType, Opened success = {}, CodeCallback failure = {}) const;

private:
  using OpenRoute = MetagameRoute<protos::OpenChestArgs, protos::OpenChestAnswer>;
  void Open(const OpenRoute& route, const protos::OpenChestArgs& args, const std::string& chestType,
            Opened success, CodeCallback failure) const;
  MetagameChestContent Take(const std::string& chestType, const Rewards& rewards) const;

  MetagameClientQueue& _queue;
  MetagameCacheCollection _caches;
  std::shared_ptr<MetagameConfigCollection> _config;
};

}  // namespace Skelder
