#include "services/DevelopmentBilling.h"

#include <algorithm>
#include <sstream>

#include "engine/Uuid.h"

namespace Skelder {

namespace {

constexpr double AnswerSeconds = 0.1;
constexpr std::string_view Prefix = "com.olvane.skelder.";
constexpr const char* SalesKey = "DevelopmentStore.UnreportedSales";  // one sale per line

// The price list, which a real store has in its console: name and price by the last part of the SKU
std::string NameAndPriceOf(std::string_view sku) {
  constexpr const char* Packs[][3] = {
      {"gems100", "100 Gems", "$1.99"},    {"gems280", "280 Gems", "$4.99"},
      {"gems600", "600 Gems", "$9.99"},    {"gems1300", "1300 Gems", "$19.99"},
      {"gems3500", "3500 Gems", "$49.99"}, {"gems7500", "7500 Gems", "$99.99"}};
  const std::string_view product = sku.substr(Prefix.size());
  for (const auto& [key, name, price] : Packs)
    if (product == key) return std::string(name) + ";" + std::string(sku) + ";" + price;
  if (!product.starts_with("offer")) return "";
  return "Offer;" + std::string(sku) + ";$" + std::to_string(std::atoi(product.data() + 5) - 1) + ".99";
}

}  // namespace

DevelopmentBilling::DevelopmentBilling(World& world, PlatformLibraries& libraries, Preferences& preferences)
    : _world(world), _libraries(libraries), _preferences(preferences) {
  using Text = const std::string&;
  using Texts = const std::vector<std::string>&;
  const auto add = [&](const char* method, auto call) {
    libraries.Add(Vorn::AndroidBillingBinding::AndroidBillingHelper, method, std::move(call));
  };
  add("Start", [this](CurrentActivity, Text receiver, Texts skus) {
    _receiver = receiver;
    _skus = skus;
    Answer("onBillingStarted", "True");
  });
  add("SetCustomPayload", [this](const TextMap& payload) {
    if (const auto player = payload.find("playerId"); player != payload.end()) _playerId = player->second;
  });
  add("SetCustomPlayerId", [](Text) {});
  add("MarkPayingUser", [this] { _hasSold = true; });
  add("IsPayingUser", [this] { return _hasSold; });
  add("IsAvailable", [] { return true; });
  add("BuyProduct", [this](CurrentActivity, Text sku, Text, const TextMap&) { Buy(sku); });
  add("BuySubscription", [this](CurrentActivity, Text sku, Text, const TextMap&, Texts) { Buy(sku); });
  add("Consume", [this](Text sku) { Answer("onConsumeFinished", sku + ";True"); });
  add("ResetSubscriptionExpirations", [] {});
  add("UpdatePurchases", [this] { Answer("onPurchasesUpdateFinished", "True"); });
  add("UpdateProducts", [this] { Answer("onProductsUpdateFinished", "True"); });
  add("GetProduct", [this](Text sku) { return Describe(sku); });
  add("GetProductsList", [this] {
    std::string products;
    for (const std::string& sku : _skus)
      if (const std::string product = Describe(sku); !product.empty())
        products += (products.empty() ? "" : "|") + product;
    return products;
  });
  // The player owns nothing, because each purchase is used up at once.
  add("GetPurchase", [](Text) { return std::string(); });
}

void DevelopmentBilling::Answer(const std::string& method, const std::string& text) {
  _world.After(AnswerSeconds,
               _lifetime.Bind([this, method, text] { _libraries.SendMessage(_receiver, method, text); }));
}

std::string DevelopmentBilling::Describe(const std::string& sku) const {
  const bool isSold = sku.starts_with(Prefix) && std::ranges::find(_skus, sku) != _skus.end();
  return isSold ? NameAndPriceOf(sku) : "";
}

void DevelopmentBilling::Buy(const std::string& sku) {
  const std::string product = Describe(sku);
  if (product.empty()) return Finish({"", sku, _playerId}, "SKU_INVALID");
  const std::function<void(bool)> answer = _lifetime.Bind([this, sku](bool buys) {
    Sale sale{"", sku, _playerId};
    if (!buys) return Finish(sale, "USER_CANCELED");
    sale.Order = NewUuid();
    auto unreported = UnreportedSales();
    unreported.push_back(sale);
    Store(unreported);
    Finish(sale, "SUCCESS");
  });
  AskPlayer ? AskPlayer(*Vorn::ProductInfo::DeserializeProductInfo(product), answer) : answer(true);
}

void DevelopmentBilling::Finish(const Sale& sale, const char* result) {
  _world.After(AnswerSeconds, _lifetime.Bind([this, sale, result = std::string(result)] {
    if (!sale.Order.empty()) {
      _hasSold = true;
      Sold(sale);
    }
    _libraries.SendMessage(_receiver, "onPurchaseFinished",
                           sale.Sku + ";" + sale.Order + ";;False;0;" + result);
  }));
}

std::vector<DevelopmentBilling::Sale> DevelopmentBilling::UnreportedSales() const {
  std::vector<Sale> sales;
  std::istringstream stored(_preferences.GetString(SalesKey));
  for (std::string line; std::getline(stored, line);) {
    Sale& sale = sales.emplace_back();
    std::istringstream(line) >> sale.Order >> sale.Sku >> sale.PlayerId;
  }
  return sales;
}

void DevelopmentBilling::SetReported(const std::string& order) {
  auto unreported = UnreportedSales();
  if (std::erase_if(unreported, [&](const Sale& sale) { return sale.Order == order; })) Store(unreported);
}

void DevelopmentBilling::Store(const std::vector<Sale>& unreported) {
  std::string text;
  for (const Sale& sale : unreported) text += sale.Order + " " + sale.Sku + " " + sale.PlayerId + "\n";
  _preferences.SetString(SalesKey, text);
  _preferences.Save();
}

}  // namespace Skelder
