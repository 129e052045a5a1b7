#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Fields.h"
#include "services/DateTime.h"
#include "services/PlatformLibraries.h"

namespace Skelder::Vorn {

// What a store says about one of its products.
struct ProductInfo {
  std::string Name, Sku, Price;  // the price as the store writes it
  // Reads "name;sku;price". Returns nothing, with a warning, if one of the three is missing.
  static std::optional<ProductInfo> DeserializeProductInfo(const std::string& text);
};

// Speaks with the platform's store: the game calls it by the names of its methods, and the store answers with
// texts whose fields are separated by ';'.
class AndroidBillingBinding {
public:
  static constexpr const char* AndroidBillingHelper = "AndroidBillingHelper";

  struct PurchaseInfo {
    std::string Sku, OrderId, Token;
    bool IsSubscription = false;
    DateTime SubscriptionExpiration = DateTime::min();
  };
  struct SubscriptionInfo {
    std::string Sku, OrderId, Token;
    DateTime Expiration = DateTime::min();
  };
  enum class PurchaseResult : int32_t {
    SUCCESS = 0,
    SKU_INVALID = 1,
    FAILED = 2,
    PRODUCT_ALREADY_OWNED = 3,
    USER_CANCELED = 5
  };

  explicit AndroidBillingBinding(PlatformLibraries& libraries);

  // Connects to the store, or changes the products that it is asked for.
  void Start(const std::vector<std::string>& skus) const;
  void SetPayload(const TextMap& payload) const;
  void SetPlayerId(const std::string& playerId) const;  // An empty id is not sent.
  void MarkAsPayingUser() const;
  bool IsBillingIsAvailable() const;
  bool IsPayingUser() const;
  void BuyProduct(const std::string& sku, const std::string& placement, const TextMap& parameters) const;
  void ConsumeProduct(const std::string& sku) const;
  void BuySubscription(const std::string& sku, const std::string& placement,
                       const std::vector<std::string>& skusToReplace, const TextMap& parameters) const;
  void ResetSubscriptionExpirations() const;
  void UpdatePurchases() const;
  void UpdateProducts() const;
  std::optional<ProductInfo> GetProduct(const std::string& sku) const;
  std::vector<ProductInfo> GetProductsList() const;
  std::optional<PurchaseInfo> GetPurchase(const std::string& sku) const;

  Signal<bool> OnProductsUpdateFinished, OnPurchasesUpdateFinished, OnBillingStarted;
  Signal<const PurchaseInfo&, PurchaseResult> OnPurchaseFinished;
  Signal<const SubscriptionInfo&> OnSubscriptionUpdated;
  Signal<const std::string& /*sku*/, bool> OnConsumeFinished;
  Signal<const std::string& /*sku*/> OnCancelProduct, OnRefundProduct;

private:
  // Throws std::invalid_argument for a text that can't be read. The error is logged, and no signal is raised.
  void OnMessage(const std::string& method, const std::string& text) const;

  PlatformLibraries& _libraries;
  Connection _messages;
};

constexpr auto EnumTable(AndroidBillingBinding::PurchaseResult) {
  using enum AndroidBillingBinding::PurchaseResult;
  return EnumNames<AndroidBillingBinding::PurchaseResult>({{"SUCCESS", SUCCESS},
                                                           {"SKU_INVALID", SKU_INVALID},
                                                           {"FAILED", FAILED},
                                                           {"PRODUCT_ALREADY_OWNED", PRODUCT_ALREADY_OWNED},
                                                           {"USER_CANCELED", USER_CANCELED}});
}

}  // namespace Skelder::Vorn
