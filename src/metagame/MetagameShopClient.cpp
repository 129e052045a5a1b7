#include "metagame/MetagameShopClient.h"

#include "core/PlayerPreferences.h"
#include "metagame/Calls.h"
#include "protocol/get_offer_bundle_answer.pb.h"
#include "protocol/purchase_answer.pb.h"
#include "protocol/purchase_args.pb.h"
#include "protocol/purchase_offer_args.pb.h"
#include "services/AppDateTime.h"

namespace Skelder {

namespace {

void AskForOffers(MetagameClientQueue& queue, std::shared_ptr<MetagameShopCache> shop, Done success,
                  CodeCallback failure) {
  Ask(
      queue, Routes::GetOfferBundle, Parameter(),
      [shop = std::move(shop), success = std::move(success)](const protos::GetOfferBundleAnswer& answer) {
        if (answer.has_dataofferbundle()) {
          shop->UpdateCache(answer.dataofferbundle());
        } else {
          shop->ClearDailyOffers();
        }
        if (success) success();
      },
      WithCode(std::move(failure)));
}

}  // namespace

MetagameShopClient::MetagameShopClient(MetagameClientQueue& queue, std::shared_ptr<MetagameShopCache> shop,
                                       StoreKit& store, World& game)
    : _queue(queue), _shopCache(std::move(shop)), _store(store), _game(game) {
  _transactions = store.PurchaseEventHappened.Connect(
      [this](const Vorn::Iap::Transaction& transaction) { PurchaseEventHappened(transaction); });
}

MetagameShopClient::~MetagameShopClient() {
  if (_pending) _game.Service<PlayerPreferencesVolatile>().PreventBackgroundDisconnect = false;
}

void MetagameShopClient::FetchProductsData() {
  _store.FetchProductsData(
      _lifetime.Bind([this] { _shopCache->SKUsLoadedSuccessfully(_store.GetProductsPrices()); }));
}

void MetagameShopClient::FetchOffers(Done success, CodeCallback failure) {
  AskForOffers(_queue, _shopCache, std::move(success), std::move(failure));
}

void MetagameShopClient::FetchOffersIfNeeded(Done success, CodeCallback failure) {
  if (_shopCache->OffersExpired(AppDateTime::UtcNow(_game)))
    FetchOffers(std::move(success), std::move(failure));
}

void MetagameShopClient::Purchase(const std::string& location, const ShopProduct& product, Purchased success,
                                  CodeCallback failure) {
  const Done done = [shop = _shopCache, location, product, success = std::move(success)] {
    if (product.IsOffer) shop->SetOfferBought(product.ProductId);
    ShopProduct bought = product;
    bought.SetBought();
    if (success) success(location, bought);
  };
  if (product.IsIap()) return PurchaseIapAtLocation(product.GetSku(), location, done, std::move(failure));
  if (product.IsOffer) return PurchaseOffer(product.ProductId, done, std::move(failure));
  PurchaseProduct(product.Session, product.ProductId, done, std::move(failure));
}

// The reload after a refusal brings everything back but the offers.
CodeCallback MetagameShopClient::Refused(CodeCallback failure) {
  return [&queue = _queue, shop = _shopCache, failure = std::move(failure)](const std::string& code) {
    AskForOffers(queue, shop, {}, {});
    if (failure) failure(code);
  };
}

void MetagameShopClient::PurchaseOffer(const std::string& offerId, Done success, CodeCallback failure) {
  protos::PurchaseOfferArgs args;
  args.set_offerid(offerId);
  Ask(_queue, Routes::PurchaseOffer, args, {}, WithCode(Refused(std::move(failure))));
  if (success) success();
}

void MetagameShopClient::PurchaseProduct(const std::string& productSection, const std::string& productId,
                                         Done success, CodeCallback failure) {
  protos::PurchaseArgs args;
  args.set_productsection(productSection);
  args.set_productid(productId);
  Ask(_queue, Routes::Purchase, args, {}, WithCode(Refused(std::move(failure))));
  if (success) success();
}

void MetagameShopClient::PurchaseIapAtLocation(const std::string& sku, const std::string& location,
                                               Done success, CodeCallback failure) {
  if (_pending) {
    if (failure) failure("Wait for purchase to finish");
    return;
  }
  _game.Service<PlayerPreferencesVolatile>().PreventBackgroundDisconnect = true;
  IAPTransaction(true);
  _pending = {std::move(success), std::move(failure)};
  _store.BuyItemAtLocation(sku, location);
}

void MetagameShopClient::PurchaseEventHappened(const Vorn::Iap::Transaction& transaction) {
  if (!_pending) return;
  constexpr const char* Errors[] = {"None", "Cancel", "Fail"};
  const StoreKitHandler handler = *std::exchange(_pending, std::nullopt);
  _game.Service<PlayerPreferencesVolatile>().PreventBackgroundDisconnect = false;
  // The caller may end this client, which the observers then don't hear of.
  auto ended = _lifetime.Bind([this] { IAPTransaction(false); });
  if (transaction.Success) {
    if (handler.Success) handler.Success();
  } else if (handler.Failure) {
    handler.Failure(Errors[static_cast<size_t>(transaction.Error)]);
  }
  ended();
}

}  // namespace Skelder
