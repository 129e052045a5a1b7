#include "metagame/MetagameShopClient.h"

#include "core/PlayerPreferences.h"
#include "metagame/Calls.h"
#include "protocol/get_offer_bundle_answer.pb.h"
#include "protocol/purchase_answer.pb.h"
#include "protocol/purchase_args.pb.h"
#include "protocol/purchase_offer_args.pb.h"
#include "services/AppDateTime.h"

namespace Skelder {

MetagameShopClient::MetagameShopClient(MetagameClientQueue& queue, MetagameCacheCollection caches,
                                       StoreKit& store, World& game)
    : _queue(queue), _caches(std::move(caches)), _store(store), _game(game) {
  _transactions = store.PurchaseEventHappened.Connect(
      [this](const Vorn::Iap::Transaction& transaction) { PurchaseEventHappened(transaction); });
}

MetagameShopClient::~MetagameShopClient() {
  if (_pending) _game.Service<PlayerPreferencesVolatile>().PreventBackgroundDisconnect = false;
}

void MetagameShopClient::FetchProductsData() {
  _store.FetchProductsData(
      _lifetime.Bind([this] { _caches.ShopCache->SKUsLoadedSuccessfully(_store.GetProductsPrices()); }));
}

void MetagameShopClient::FetchOffers(Done success, CodeCallback failure) {
  const std::shared_ptr<MetagameShopCache> shop = _caches.ShopCache;
  shop->IsFetchingOffers = true;
  Ask(
      _queue, Routes::GetOfferBundle, Parameter(),
      [shop, success = std::move(success)](const protos::GetOfferBundleAnswer& answer) {
        shop->IsFetchingOffers = false;
        if (answer.has_dataofferbundle()) {
          shop->UpdateCache(answer.dataofferbundle());
        } else {
          shop->ClearDailyOffers();
        }
        if (success) success();
      },
      [shop, failure = std::move(failure)](const QuentaError& error) {
        shop->IsFetchingOffers = false;
        if (failure) failure(error.Code);
      });
}

void MetagameShopClient::FetchOffersIfNeeded(Done success, CodeCallback failure) {
  if (_caches.ShopCache->OffersExpired(AppDateTime::UtcNow(_game)))
    FetchOffers(std::move(success), std::move(failure));
}

void MetagameShopClient::Purchase(const std::string& location, const ShopProduct& product, Purchased success,
                                  CodeCallback failure) {
  const Done give = _lifetime.Bind([this, location, product, success = std::move(success)] {
    if (product.IsOffer) _caches.ShopCache->SetOfferBought(product.ProductId);
    const EarnedRewards earned = GiveRewards(_queue, _caches, product.Rewards, product.GetConfigPrice());
    Bought(location, product, earned);
    if (success) success(product, earned);
  });
  if (product.IsIap()) return PurchaseFromStore(product.GetSku(), location, {give, std::move(failure)});

  const QuentaClient::ErrorCallback refused = WithCode(std::move(failure));
  if (product.IsOffer) {
    protos::PurchaseOfferArgs args;
    args.set_offerid(product.ProductId);
    Ask(_queue, Routes::PurchaseOffer, args, {}, refused);
  } else {
    protos::PurchaseArgs args;
    args.set_productsection(product.Session);
    args.set_productid(product.ProductId);
    Ask(_queue, Routes::Purchase, args, {}, refused);
  }
  give();
}

void MetagameShopClient::PurchaseFromStore(const std::string& sku, const std::string& location,
                                           StoreKitHandler handler) {
  if (_pending) {
    if (handler.Failure) handler.Failure("Wait for purchase to finish");
    return;
  }
  _game.Service<PlayerPreferencesVolatile>().PreventBackgroundDisconnect = true;
  IAPTransaction(true);
  _pending = std::move(handler);
  _store.BuyItemAtLocation(sku, location);
}

void MetagameShopClient::PurchaseEventHappened(const Vorn::Iap::Transaction& transaction) {
  if (!_pending) return;
  constexpr const char* Errors[] = {"None", "Cancel", "Fail"};
  const StoreKitHandler handler = *std::exchange(_pending, std::nullopt);
  _game.Service<PlayerPreferencesVolatile>().PreventBackgroundDisconnect = false;
  // The caller may destroy this client, and observers still have to hear that the purchase has ended.
  auto ended = _lifetime.Bind([this] { IAPTransaction(false); });
  if (transaction.Success) {
    if (handler.Success) handler.Success();
  } else if (handler.Failure) {
    handler.Failure(Errors[static_cast<size_t>(transaction.Error)]);
  }
  ended();
}

}  // namespace Skelder
