#pragma once

#include "services/Billing.h"

namespace Skelder::Vorn {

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
  };

  explicit Iap(IBilling& billing);

  // Each call sets what is sold and to whom; the first one starts the store.
  void Initialize(const std::vector<std::string>& skus, const std::string& playerId);
  bool Initialized() const { return _initialized; }

  // These need Initialize first: else they log it and do nothing.
  void UpdateProducts();
  void Buy(const std::string& sku, const std::string& placement);
  void ConsumeItem(const std::string& sku);
  std::string GetItemPrice(const std::string& sku) const;  // empty for an unknown one

  Signal<const IapEvent&> InitializedEvent;
  Signal<const IapEvent&> ProductsUpdateEvent;
  Signal<const Transaction&> PurchaseEvent;
  Signal<const ProductEvent&> ConsumeEvent;

private:
  bool IsReady() const;
  void OnPurchaseFinished(const std::optional<PurchaseInfo>& purchase, BillingResult result);

  IBilling& _billing;
  bool _initialized = false;
  std::vector<Connection> _events;
};

}  // namespace Skelder::Vorn
