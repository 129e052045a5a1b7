#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/Lifetime.h"
#include "engine/Signal.h"
#include "engine/World.h"

namespace Skelder {

struct ProductInfo {
  std::string Name, Price, Sku;  // the price as the store writes it
};
struct PurchaseInfo {
  std::string Sku, OrderId;
};
enum class BillingResult { SUCCESS, USER_CANCELED, PRODUCT_ALREADY_OWNED, ERROR };

// The platform's store. Its events come on the main thread.
class IBilling {
public:
  virtual ~IBilling() = default;
  virtual void Start() = 0;
  virtual void SetProducts(const std::vector<std::string>& skus) = 0;
  // Travels with each purchase, so that the backend learns whose it is.
  virtual void SetPayload(const std::map<std::string, std::string>& payload) = 0;
  virtual void SetPlayerId(const std::string& id) = 0;
  virtual void UpdateProducts() = 0;
  virtual std::optional<ProductInfo> GetProduct(const std::string& sku) const = 0;
  virtual void BuyProduct(const std::string& sku, const std::string& placement) = 0;
  virtual void ConsumeProduct(const std::string& sku) = 0;

  Signal<bool> BillingStarted;
  Signal<bool> ProductsUpdated;
  Signal<const std::optional<PurchaseInfo>&, BillingResult> PurchaseFinished;
  Signal<const std::string&> ProductCancelled;
  Signal<const std::string&, bool> ConsumeFinished;
  // A real store tells the backend of each purchase. One that can't asks the game to, before the purchase is
  // finished.
  Signal<const std::string& /*sku*/> Sold;
};

// A store for development: sells everything for nothing.
class DevelopmentBilling final : public IBilling {
public:
  explicit DevelopmentBilling(World& world) : _world(world) {}

  void Start() override;
  void SetProducts(const std::vector<std::string>& skus) override { _skus = skus; }
  void SetPayload(const std::map<std::string, std::string>&) override {}
  void SetPlayerId(const std::string&) override {}
  void UpdateProducts() override;
  std::optional<ProductInfo> GetProduct(const std::string& sku) const override;
  void BuyProduct(const std::string& sku, const std::string& placement) override;
  void ConsumeProduct(const std::string& sku) override;

private:
  World& _world;
  std::vector<std::string> _skus;
  int _orders = 0;
  Lifetime _lifetime;
};

}  // namespace Skelder
