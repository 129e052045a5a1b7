#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "metagame/Reward.h"

namespace protos {
class Product;
}

namespace Skelder {

enum class CurrencyType { Sku, Soft, Hard, Unknown };  // a store's money, gold, gems

struct BuyInfo {
  std::string Type;
  std::string Info;  // the store's name of a product sold for money
  int32_t Price = 0;
};

// Gold and gems that a reward gives or a price asks for.
struct ShopCurrency {
  ShopCurrency() = default;
  explicit ShopCurrency(const Reward& reward);
  explicit ShopCurrency(const BuyInfo& price) : ShopCurrency(price.Type, price.Price) {}
  int32_t Gold = 0, Gems = 0;

private:
  ShopCurrency(const std::string& type, int32_t amount);
};

// One thing the player can buy: of a section of the shop, an offer, or a placeholder for a slot of daily
// offers that a higher league opens.
class ShopProduct {
public:
  ShopProduct(const protos::Product& product, std::string section, bool isOffer, bool isOfferBought);
  ShopProduct(int unlockLeague, std::string section);

  // Empty for a placeholder.
  std::string ProductId, ItemKey;
  Skelder::Rewards Rewards;
  std::optional<Skelder::BuyInfo> BuyInfo;

  std::string Session;  // the section
  bool IsOffer = false;
  bool IsOfferBought = false;
  int UnlockLeague = 0;

  bool IsOfferLocked() const { return IsOffer && UnlockLeague > 0; }
  bool IsFree() const { return IsOffer && BuyInfo && BuyInfo->Price == 0; }
  bool IsIap() const { return GetCurrencyType() == CurrencyType::Sku; }
  CurrencyType GetCurrencyType() const;
  std::string GetSku() const { return IsIap() ? BuyInfo->Info : ""; }
  ShopCurrency GetConfigPrice() const { return BuyInfo ? ShopCurrency(*BuyInfo) : ShopCurrency(); }
  // The item whose picture stands beside the price, if any.
  std::string CurrencyAssetKey() const;
  // Only an offer can be bought up.
  void SetBought() { IsOfferBought = IsOfferBought || IsOffer; }
};

}  // namespace Skelder
