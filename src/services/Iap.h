#pragma once

#include "services/AndroidBillingBinding.h"

namespace Skelder {
class Preferences;
}

namespace Skelder::Vorn {

class PlayerProfile;

// Purchases for money in the platform's store. Each world has one.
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
    std::string Id;  // the store's order number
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

  // The payload is sent with each purchase and tells the backend which player buys. A later call replaces
  // products and payload, but a call without products changes nothing.
  void Initialize(const std::vector<std::string>& skus, const TextMap& payload);
  bool Initialized() const { return _initialized; }

  // Call Initialize before these operations: otherwise they only log an error.
  void UpdateProducts() const;
  void UpdateItems() const;  // Asks what the player has bought and not used up yet.
  void ResetSubscriptionExpirations() const;
  // Throws std::invalid_argument if the quantity isn't one.
  void Buy(const std::string& sku, const std::string& placement, int quantity = 1,
           const TextMap& parameters = {}) const;
  void BuySubscription(const std::string& sku, const std::string& placement,
                       const std::vector<std::string>& skusToReplace = {},
                       const TextMap& parameters = {}) const;
  void ConsumeItem(const std::string& sku) const;
  std::string GetItemPrice(const std::string& sku) const;  // empty for an unknown product
  std::vector<ProductInfo> GetProductsList() const;
  bool CanMakePayments() const;

  void UpdateSubscription() const { _billing.UpdatePurchases(); }
  bool HasProduct(const std::string& sku) const { return _billing.GetPurchase(sku).has_value(); }
  void SetPayload(const TextMap& payload) const { _billing.SetPayload(payload); }
  void UpdatePlayerId() const;
  // Whether the player has ever paid. The device remembers it, because the store answers only later.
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
