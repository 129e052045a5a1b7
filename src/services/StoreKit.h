#pragma once

#include <functional>

#include "services/Iap.h"

namespace Skelder {

// The game's store. All its products are used up as soon as they are bought.
class StoreKit {
public:
  // Sells these products to one player.
  StoreKit(Vorn::Iap& iap, std::vector<std::string> skus, const std::string& publicId);

  // Replaces a callback that still waits. The callback is also called if the update fails.
  void FetchProductsData(std::function<void()> callback);
  // Prices by SKU. A price is empty if the store doesn't know the product.
  std::map<std::string, std::string> GetProductsPrices() const;
  // PurchaseEventHappened reports the result.
  void BuyItemAtLocation(const std::string& sku, const std::string& location) { _iap.Buy(sku, location); }

  // Raised for each finished purchase, also for a failed one. The store already knows that the product is
  // used up.
  Signal<const Vorn::Iap::Transaction&> PurchaseEventHappened;

private:
  Vorn::Iap& _iap;
  const std::vector<std::string> _skus;
  std::function<void()> _fetchProductsCallback;
  std::vector<Connection> _events;
};

}  // namespace Skelder
