#pragma once

#include <functional>

#include "services/Iap.h"

namespace Skelder {

// The game's store: everything in it is bought to be used up at once.
class StoreKit {
public:
  // Of one player, with that player's products.
  StoreKit(Vorn::Iap& iap, std::vector<std::string> skus, const std::string& publicId);

  // Replaces an earlier callback that still waits. A failed update calls it too.
  void FetchProductsData(std::function<void()> callback);
  // By SKU; empty for what the store doesn't know.
  std::map<std::string, std::string> GetProductsPrices() const;
  // The end is heard as a transaction.
  void BuyItemAtLocation(const std::string& sku, const std::string& location) { _iap.Buy(sku, location); }

  // Bought or not, after the store has been told that the product is used up.
  Signal<const Vorn::Iap::Transaction&> PurchaseEventHappened;

private:
  Vorn::Iap& _iap;
  const std::vector<std::string> _skus;
  std::function<void()> _fetchProductsCallback;
  std::vector<Connection> _events;
};

}  // namespace Skelder
