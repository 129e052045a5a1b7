#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "metagame/Reward.h"

namespace protos {
class Product;
}

namespace Skelder {

// Sku stands for money in the platform's store, Soft for gold, and Hard for gems.
enum class CurrencyType { Sku, Soft, Hard, Unknown };

struct BuyInfo {
  std::string Type;
  std::string Info;  // the store's name for a product that is sold for money
  int32_t Price = 0;
  bool operator==(const BuyInfo&) const = default;
};

// An amount of gold and gems, as a reward or a price.
struct ShopCurrency {
  ShopCurrency() = default;
  explicit ShopCurrency(const Reward& reward);
  explicit ShopCurrency(const BuyInfo& price) : ShopCurrency(price.Type, price.Price) {}
  int32_t Gold = 0, Gems = 0;

private:
  ShopCurrency(const std::string& type, int32_t amount);
};

// Something in the shop: a product of a section, an offer, or a placeholder for a daily offer that a higher
// league opens.
class ShopProduct {
public:
  ShopProduct(const protos::Product& product, std::string section, bool isOffer, bool isOfferBought);
  ShopProduct(int unlockLeague, std::string section);

  // empty for a placeholder
  std::string ProductId, ItemKey;
  Skelder::Rewards Rewards;
  std::optional<Skelder::BuyInfo> BuyInfo;

  std::string Session;  // the key of its section
  bool IsOffer = false;
  bool IsOfferBought = false;
  int UnlockLeague = 0;

  bool IsOfferLocked() const { return IsOffer && ProductId.empty(); }
  bool IsFree() const { return IsOffer && BuyInfo && BuyInfo->Price == 0; }
  bool IsIap() const { return GetCurrencyType() == CurrencyType::Sku; }
  CurrencyType GetCurrencyType() const;
  std::string GetSku() const { return IsIap() ? BuyInfo->Info : ""; }
  ShopCurrency GetConfigPrice() const { return BuyInfo ? ShopCurrency(*BuyInfo) : ShopCurrency(); }
  // The currency whose picture is shown beside the price. It may be empty.
  std::string CurrencyAssetKey() const;
  // Has no effect on products that are not offers.
  void SetBought() { IsOfferBought = IsOfferBought || IsOffer; }
};

}  // namespace Skelder
