#include "services/Iap.h"

namespace Skelder::Vorn {

namespace {

const char* NameOf(BillingResult result) {
  constexpr const char* Names[] = {"SUCCESS", "USER_CANCELED", "PRODUCT_ALREADY_OWNED", "ERROR"};
  return Names[static_cast<size_t>(result)];
}

}  // namespace

Iap::Iap(IBilling& billing) : _billing(billing) {
  _events.push_back(billing.BillingStarted.Connect([this](bool success) {
    InitializedEvent(IapEvent{success, ""});
  }));
  _events.push_back(billing.ProductsUpdated.Connect([this](bool success) {
    ProductsUpdateEvent(IapEvent{success, ""});
  }));
  _events.push_back(billing.ConsumeFinished.Connect([this](const std::string& sku, bool success) {
    ConsumeEvent(ProductEvent{{success, ""}, sku});
  }));
  _events.push_back(billing.ProductCancelled.Connect([this](const std::string& sku) {
    PurchaseEvent(Transaction{{{false, ""}, sku}, "", 0, TransactionError::Cancel});
  }));
  _events.push_back(billing.PurchaseFinished.Connect(
      [this](const auto& purchase, BillingResult result) { OnPurchaseFinished(purchase, result); }));
}

void Iap::Initialize(const std::vector<std::string>& skus, const std::string& playerId) {
  _billing.SetProducts(skus);
  _billing.SetPayload({{"playerId", playerId}});
  _billing.SetPlayerId(playerId);
  if (!std::exchange(_initialized, true)) _billing.Start();
}

bool Iap::IsReady() const {
  if (!_initialized) LogError("Iap: You must call Initialize before using the Iap class");
  return _initialized;
}

void Iap::UpdateProducts() {
  if (IsReady()) _billing.UpdateProducts();
}
void Iap::Buy(const std::string& sku, const std::string& placement) {
  if (IsReady()) _billing.BuyProduct(sku, placement);
}
void Iap::ConsumeItem(const std::string& sku) {
  if (IsReady()) _billing.ConsumeProduct(sku);
}
std::string Iap::GetItemPrice(const std::string& sku) const {
  const auto product = IsReady() ? _billing.GetProduct(sku) : std::nullopt;
  return product ? product->Price : "";
}

void Iap::OnPurchaseFinished(const std::optional<PurchaseInfo>& purchase, BillingResult result) {
  Transaction transaction;
  transaction.Success = result == BillingResult::SUCCESS;
  if (purchase) {
    transaction.Quantity = 1;
    transaction.ProductSku = purchase->Sku;
    transaction.Id = purchase->OrderId;
  }
  if (!transaction.Success) {
    transaction.ErrorMessage = NameOf(result);
    transaction.Error =
        result == BillingResult::USER_CANCELED ? TransactionError::Cancel : TransactionError::Fail;
    LogError("IAP error: Purchase failed with error " + transaction.ErrorMessage);
  }
  PurchaseEvent(transaction);
}

}  // namespace Skelder::Vorn
