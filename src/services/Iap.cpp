#include "services/Iap.h"

#include "engine/Log.h"
#include "services/PlayerProfile.h"

namespace Skelder::Vorn {

namespace {
constexpr const char* IsPayingUserKey = "Vorn.Iap.IsPayingUserCache";
}

Iap::Iap(AndroidBillingBinding& billing, PlayerProfile& player, Preferences& preferences)
    : _billing(billing), _player(player), _preferences(preferences) {
  const auto forward = [this](Signal<bool>& from, const Signal<const IapEvent&>& to) {
    _events.push_back(from.Connect([&to](bool success) { to(IapEvent{success, ""}); }));
  };
  forward(billing.OnBillingStarted, InitializedEvent);
  forward(billing.OnPurchasesUpdateFinished, ItemUpdateEvent);
  forward(billing.OnProductsUpdateFinished, ProductsUpdateEvent);
  _events.push_back(billing.OnConsumeFinished.Connect([this](const std::string& sku, bool success) {
    ConsumeEvent(ProductEvent{{success, ""}, sku});
  }));
  _events.push_back(billing.OnCancelProduct.Connect([this](const std::string& sku) {
    Transaction cancelled;
    cancelled.ProductSku = sku;
    cancelled.Error = TransactionError::Cancel;
    PurchaseEvent(cancelled);
  }));
  _events.push_back(billing.OnPurchaseFinished.Connect(
      [this](const auto& purchase, auto result) { OnPurchaseFinished(purchase, result); }));
  _events.push_back(
      billing.OnSubscriptionUpdated.Connect([this](const AndroidBillingBinding::SubscriptionInfo& info) {
        SubscriptionUpdateEvent({info.Sku, info.Expiration});
      }));
  _events.push_back(player.PlayerIdChanged.Connect([this] {
    if (_initialized) UpdatePlayerId();
  }));
}

void Iap::Initialize(const std::vector<std::string>& skus, const TextMap& payload) {
  if (_initialized && skus.empty()) return;
  _billing.Start(skus);
  SetPayload(payload);
  UpdatePlayerId();
  _initialized = true;
}

bool Iap::IsReady() const {
  if (!_initialized) LogError("Iap: You must call Initialize before using the Iap class");
  return _initialized;
}

void Iap::UpdateProducts() const {
  if (IsReady()) _billing.UpdateProducts();
}
void Iap::UpdateItems() const {
  if (IsReady()) _billing.UpdatePurchases();
}
void Iap::ResetSubscriptionExpirations() const {
  if (IsReady()) _billing.ResetSubscriptionExpirations();
}
void Iap::Buy(const std::string& sku, const std::string& placement, int quantity,
              const TextMap& parameters) const {
  if (!IsReady()) return;
  if (quantity != 1)
    throw std::invalid_argument("IAP Exception: Buying in quantity is not supported in Android!");
  _billing.BuyProduct(sku, placement, parameters);
}
void Iap::BuySubscription(const std::string& sku, const std::string& placement,
                          const std::vector<std::string>& skusToReplace, const TextMap& parameters) const {
  if (IsReady()) _billing.BuySubscription(sku, placement, skusToReplace, parameters);
}
void Iap::ConsumeItem(const std::string& sku) const {
  if (IsReady()) _billing.ConsumeProduct(sku);
}
std::string Iap::GetItemPrice(const std::string& sku) const {
  const auto product = IsReady() ? _billing.GetProduct(sku) : std::nullopt;
  return product ? product->Price : "";
}
std::vector<ProductInfo> Iap::GetProductsList() const {
  return IsReady() ? _billing.GetProductsList() : std::vector<ProductInfo>();
}
bool Iap::CanMakePayments() const {
  return IsReady() && _billing.IsBillingIsAvailable();
}

void Iap::UpdatePlayerId() const {
  _billing.SetPlayerId(_player.PlayerId());
}

bool Iap::IsPayingUser() const {
  if (!_initialized) return _preferences.HasKey(IsPayingUserKey);
  if (!_billing.IsPayingUser()) return false;
  _preferences.SetInt(IsPayingUserKey, 1);
  _preferences.Save();
  return true;
}
void Iap::MarkAsPayingUser() const {
  if (!IsPayingUser()) _billing.MarkAsPayingUser();
}

void Iap::OnPurchaseFinished(const AndroidBillingBinding::PurchaseInfo& purchase,
                             AndroidBillingBinding::PurchaseResult result) const {
  using enum AndroidBillingBinding::PurchaseResult;
  Transaction transaction;
  transaction.Success = result == SUCCESS;
  transaction.ProductSku = purchase.Sku;
  transaction.Id = purchase.OrderId;
  transaction.Quantity = 1;
  transaction.IsSubscription = purchase.IsSubscription;
  transaction.SubscriptionExpiration = purchase.SubscriptionExpiration;
  if (!transaction.Success) {
    transaction.ErrorMessage = NameOf(result);
    transaction.Error = result == USER_CANCELED ? TransactionError::Cancel : TransactionError::Fail;
    LogError("IAP error: Purchase failed with error " + transaction.ErrorMessage);
  }
  PurchaseEvent(transaction);
}

}  // namespace Skelder::Vorn
