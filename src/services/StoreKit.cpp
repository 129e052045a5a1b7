/*
 * Connects the game to the Iap service: the constructor subscribes to its events, then starts it.
 * Each successful purchase is consumed and passed on through PurchaseEventHappened, and a finished
 * product update calls the waiting callback once.
 */
#include "services/StoreKit.h"

namespace Skelder {

StoreKit::StoreKit(Vorn::Iap& iap, std::vector<std::string> skus, const std::string& publicId)
    : _iap(iap), _skus(std::move(skus)) {
  // All handlers are connected before Initialize, so none misses an event that it raises.
  _events.push_back(iap.InitializedEvent.Connect([this](const Vorn::Iap::IapEvent& event) {
    LogInfo(event.Success ? "Store Kit initialized successfully" : "Store Kit initialized with error");
    _iap.UpdateProducts();
  }));
  _events.push_back(iap.ItemUpdateEvent.Connect([](const Vorn::Iap::IapEvent& event) {
    LogInfo(event.Success ? "ItemUpdateCallback success" : "ItemUpdateCallback error");
  }));
  _events.push_back(iap.ProductsUpdateEvent.Connect([this](const Vorn::Iap::IapEvent&) {
    // Emptied before the call, so the callback can itself call FetchProductsData without its new
    // callback being lost.
    if (auto callback = std::exchange(_fetchProductsCallback, {})) callback();
  }));
  _events.push_back(iap.PurchaseEvent.Connect([this](const Vorn::Iap::Transaction& transaction) {
    LogInfo(transaction.Success ? "Purchase success" : "Purchase error");
    // Comes before PurchaseEventHappened, whose receivers rely on this order. Failed purchases are
    // not consumed.
    if (transaction.Success) _iap.ConsumeItem(transaction.ProductSku);
    PurchaseEventHappened(transaction);
  }));
  _events.push_back(iap.ConsumeEvent.Connect([](const Vorn::Iap::ProductEvent& event) {
    LogInfo(event.Success ? "ConsumeEventCallback success" : "ConsumeEventCallback error");
  }));
  // Products are asked for as soon as the store has started.
  iap.Initialize(_skus, {{"playerId", publicId}});
}

void StoreKit::FetchProductsData(std::function<void()> callback) {
  // Stored first, in case the update finishes within the call below.
  _fetchProductsCallback = std::move(callback);
  _iap.UpdateProducts();
}

std::map<std::string, std::string> StoreKit::GetProductsPrices() const {
  std::map<std::string, std::string> prices;
  for (const std::string& sku : _skus) prices[sku] = _iap.GetItemPrice(sku);
  return prices;
}

}  // namespace Skelder
