#pragma once

#include "metagame/GiveRewards.h"
#include "services/StoreKit.h"

namespace Skelder {

// Buys: for gold and gems from the backend, for money from the platform's store. Whatever was bought is the
// player's before anybody hears of it, even when the screen that asked for it has gone.
class MetagameShopClient {
public:
  using Purchased = std::function<void(const ShopProduct&, const EarnedRewards&)>;

  MetagameShopClient(MetagameClientQueue& queue, MetagameCacheCollection caches, StoreKit& store,
                     World& game);
  ~MetagameShopClient();
  MetagameShopClient(const MetagameShopClient&) = delete;

  // The store's prices.
  void FetchProductsData();
  void FetchOffers(Done success = {}, CodeCallback failure = {});
  // Calls nothing back while the present ones last.
  void FetchOffersIfNeeded(Done success = {}, CodeCallback failure = {});

  // A purchase from the backend calls `success` as soon as it is requested. If the backend refuses, `failure`
  // follows, and the reload after it takes the purchase back. From the store, one product at a time is
  // bought; it fails with "Cancel" or "Fail".
  void Purchase(const std::string& location, const ShopProduct& product, Purchased success = {},
                CodeCallback failure = {});
  // Whether a purchase that failed with this code may have been booked all the same: the line was lost before
  // the answer came.
  static bool IsUncertain(const std::string& failureCode) { return failureCode.starts_with("YQV-"); }

  // Every purchase, whoever asked for it.
  Signal<const std::string& /*location*/, const ShopProduct&, const EarnedRewards&> Bought;
  // Whether a purchase from the store is going on.
  Signal<bool> IAPTransaction;

private:
  struct StoreKitHandler {
    Done Success;
    CodeCallback Failure;
  };
  void PurchaseFromStore(const std::string& sku, const std::string& location, StoreKitHandler handler);
  void PurchaseEventHappened(const Vorn::Iap::Transaction& transaction);

  MetagameClientQueue& _queue;
  const MetagameCacheCollection _caches;
  StoreKit& _store;
  World& _game;
  std::optional<StoreKitHandler> _pending;
  Connection _transactions;
  Lifetime _lifetime;
};

}  // namespace Skelder
