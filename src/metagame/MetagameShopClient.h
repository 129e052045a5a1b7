#pragma once

#include "metagame/GiveRewards.h"
#include "services/StoreKit.h"

namespace Skelder {

// Buys from the backend for gold and gems, and from the platform's store for money. Purchases belong to the
// player before any callback is called, even if the screen that has asked for them is closed.
class MetagameShopClient {
public:
  using Purchased = std::function<void(const ShopProduct&, const EarnedRewards&)>;

  MetagameShopClient(MetagameClientQueue& queue, MetagameCacheCollection caches, StoreKit& store,
                     World& game);
  ~MetagameShopClient();
  MetagameShopClient(const MetagameShopClient&) = delete;

  // Loads the prices of the store.
  void FetchProductsData();
  void FetchOffers(Done success = {}, CodeCallback failure = {});
  // Does nothing, and calls no callback, while the present offers are valid.
  void FetchOffersIfNeeded(Done success = {}, CodeCallback failure = {});

  // For a purchase from the backend, `success` is called as soon as the request is sent, and for one from the
  // store as soon as it is paid. If the backend refuses, `failure` follows, and a reload takes the purchase
  // back. The store sells one product at a time. Its purchases can also fail with "Cancel" or "Fail".
  void Purchase(const std::string& location, const ShopProduct& product, Purchased success = {},
                CodeCallback failure = {});
  // The `failure` of the purchase that is being paid in the store.
  CodeCallback PendingFailure() const { return _pending ? _pending->Failure : nullptr; }

  // Raised for every purchase, whichever screen has asked for it.
  Signal<const std::string& /*location*/, const ShopProduct&, const EarnedRewards&> Bought;
  // True when a purchase from the store starts, false when it ends.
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
