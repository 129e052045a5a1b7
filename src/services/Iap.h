#pragma once

#include "services/AndroidBillingBinding.h"

namespace Skelder {
class Preferences;
}

namespace Skelder::Vorn {

class PlayerProfile;

// Purchases for money, over the platform's store. One in each world.
class Iap {
public:
  enum class TransactionError { None, Cancel, Fail };
  struct IapEvent {
    bool Success = false;
    std::string ErrorMessage;
  };
  struct ProductEvent : IapEvent {
    std::string ProductSku;
  };
  struct Transaction : ProductEvent {
    std::string Id;  // the store's order
    int Quantity = 0;
    TransactionError Error = TransactionError::None;
    bool IsSubscription = false;
    DateTime SubscriptionExpiration = DateTime::min();
  };
  struct SubscriptionEvent {
    std::string Sku;
    DateTime Expiration = DateTime::min();
  };

  Iap(AndroidBillingBinding& billing, PlayerProfile& player, Preferences& preferences);

  // The payload travels with each purchase, so that the backend learns whose it is. A later call changes what
  // is sold and to whom; one without products changes nothing.
  void Initialize(const std::vector<std::string>& skus, const TextMap& payload);
  bool Initialized() const { return _initialized; }

  // These need Initialize first: else they log it and do nothing.
  void UpdateProducts() const;
  void UpdateItems() const;  // what the player has bought and not used up
  void ResetSubscriptionExpirations() const;
  // Throws std::invalid_argument for any other quantity than one.
  void Buy(const std::string& sku, const std::string& placement, int quantity = 1,
           const TextMap& parameters = {}) const;
  void BuySubscription(const std::string& sku, const std::string& placement,
                       const std::vector<std::string>& skusToReplace = {},
                       const TextMap& parameters = {}) const;
  void ConsumeItem(const std::string& sku) const;
  std::string GetItemPrice(const std::string& sku) const;  // empty for an unknown one
  std::vector<ProductInfo> GetProductsList() const;
  bool CanMakePayments() const;

  void UpdateSubscription() const { _billing.UpdatePurchases(); }
  bool HasProduct(const std::string& sku) const { return _billing.GetPurchase(sku).has_value(); }
  void SetPayload(const TextMap& payload) const { _billing.SetPayload(payload); }
  void UpdatePlayerId() const;
  // Whether the player has ever paid: remembered on the device, for the time before the store answers.
  bool IsPayingUser() const;
  void MarkAsPayingUser() const;

  Signal<const IapEvent&> InitializedEvent, ItemUpdateEvent, ProductsUpdateEvent;
  Signal<const Transaction&> PurchaseEvent;
  Signal<const SubscriptionEvent&> SubscriptionUpdateEvent;
  Signal<const ProductEvent&> ConsumeEvent;

private:
  bool IsReady() const;
  void OnPurchaseFinished(const AndroidBillingBinding::PurchaseInfo& purchase,
                          AndroidBillingBinding::PurchaseResult result) const;

  AndroidBillingBinding& _billing;
  PlayerProfile& _player;
  Preferences& _preferences;
  bool _initialized = false;
  std::vector<Connection> _events;
};

}  // namespace Skelder::Vorn
