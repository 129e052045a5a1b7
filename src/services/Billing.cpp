#include "services/Billing.h"

#include <algorithm>

namespace Skelder {

namespace {

constexpr double AnswerSeconds = 0.1;
constexpr std::string_view Prefix = "com.olvane.skelder.";

// Stands in for the price list in the store's console.
std::string PriceOf(std::string_view sku) {
  constexpr std::pair<std::string_view, const char*> Packs[] = {
      {"gems100", "$1.99"},   {"gems280", "$4.99"},   {"gems600", "$9.99"},
      {"gems1300", "$19.99"}, {"gems3500", "$49.99"}, {"gems7500", "$99.99"}};
  if (!sku.starts_with(Prefix)) return "";
  sku.remove_prefix(Prefix.size());
  for (const auto& [name, price] : Packs)
    if (sku == name) return price;
  if (!sku.starts_with("offer")) return "";
  return "$" + std::to_string(std::atoi(sku.data() + 5) - 1) + ".99";
}

}  // namespace

void DevelopmentBilling::Start() {
  _world.After(AnswerSeconds, _lifetime.Bind([this] { BillingStarted(true); }));
}

void DevelopmentBilling::UpdateProducts() {
  _world.After(AnswerSeconds, _lifetime.Bind([this] { ProductsUpdated(true); }));
}

std::optional<ProductInfo> DevelopmentBilling::GetProduct(const std::string& sku) const {
  const std::string price = PriceOf(sku);
  if (price.empty() || std::ranges::find(_skus, sku) == _skus.end()) return std::nullopt;
  return ProductInfo{sku, price, sku};
}

void DevelopmentBilling::BuyProduct(const std::string& sku, const std::string&) {
  _world.After(AnswerSeconds, _lifetime.Bind([this, sku] {
    if (!GetProduct(sku)) return PurchaseFinished(std::nullopt, BillingResult::ERROR);
    Sold(sku);
    PurchaseFinished(PurchaseInfo{sku, "development-" + std::to_string(++_orders)}, BillingResult::SUCCESS);
  }));
}

void DevelopmentBilling::ConsumeProduct(const std::string& sku) {
  _world.After(AnswerSeconds, _lifetime.Bind([this, sku] { ConsumeFinished(sku, true); }));
}

}  // namespace Skelder
