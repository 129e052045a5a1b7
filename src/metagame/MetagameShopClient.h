#pragma once

#include "metagame/MetagameCacheCollection.h"
#include "metagame/MetagameClientQueue.h"
#include "services/StoreKit.h"

namespace Skelder {

// Buys: for gold and gems from the backend, for money from the platform's store. Giving what was bought is
// the caller's work.
class MetagameShopClient {
public:
  using Purchased = std::function<void(const std::string& location, const ShopProduct&)>;

  MetagameShopClient(MetagameClientQueue& queue, std::shared_ptr<MetagameShopCache> shop, StoreKit& store,
                     World& game);
  ~MetagameShopClient();
  MetagameShopClient(const MetagameShopClient&) = delete;

  // The store's prices.
  void FetchProductsData();
  void FetchOffers(Done success = {}, CodeCallback failure = {});
  // Calls nothing back while the present ones last.
  void FetchOffersIfNeeded(Done success = {}, CodeCallback failure = {});

  // A purchase from the backend calls `success` as soon as it is requested. If the backend refuses, `failure`
  // follows, and the reload after it takes the purchase back.
  void Purchase(const std::string& location, const ShopProduct& product, Purchased success = {},
                CodeCallback failure = {});
  void PurchaseOffer(const std::string& offerId, Done success = {}, CodeCallback failure = {});
  void PurchaseProduct(const std::string& productSection, const std::string& productId, Done success = {},
                       CodeCallback failure = {});
  // One at a time. Fails with "Cancel" or "Fail".
  void PurchaseIapAtLocation(const std::string& sku, const std::string& location, Done success = {},
                             CodeCallback failure = {});

  // Whether a purchase from the store is going on.
  Signal<bool> IAPTransaction;

private:
  struct StoreKitHandler {
    Done Success;
    CodeCallback Failure;
  };
  CodeCallback Refused(CodeCallback failure);
  void PurchaseEventHappened(const Vorn::Iap::Transaction& transaction);

  MetagameClientQueue& _queue;
  const std::shared_ptr<MetagameShopCache> _shopCache;
  StoreKit& _store;
  World& _game;
  std::optional<StoreKitHandler> _pending;
  Connection _transactions;
  Lifetime _lifetime;
};

}  // namespace Skelder
