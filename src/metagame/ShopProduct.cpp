#include "metagame/ShopProduct.h"

#include <strings.h>

#include "engine/Numbers.h"
#include "protocol/product.pb.h"

namespace Skelder {

ShopCurrency::ShopCurrency(const std::string& type, int32_t amount)
    : Gold(type == "soft" ? amount : 0), Gems(type == "hard" ? amount : 0) {}

ShopCurrency::ShopCurrency(const Reward& reward)
    : ShopCurrency(reward.Category == RewardCategory::Currency ? reward.Type : "", reward.Amount) {}

ShopProduct::ShopProduct(const protos::Product& product, std::string section, bool isOffer,
                         bool isOfferBought)
    : ProductId(product.id()),
      ItemKey(product.key()),
      Rewards(ToRewards(product.rewards())),
      Session(std::move(section)),
      IsOffer(isOffer),
      IsOfferBought(isOfferBought) {
  if (product.has_buyinfo()) {
    const auto& price = product.buyinfo();
    BuyInfo = {price.type(), price.info(), ClampTo<int32_t>(price.price())};
  }
}

ShopProduct::ShopProduct(int unlockLeague, std::string section)
    : Session(std::move(section)), IsOffer(true), UnlockLeague(unlockLeague) {}

CurrencyType ShopProduct::GetCurrencyType() const {
  constexpr std::pair<const char*, CurrencyType> names[] = {
      {"sku", CurrencyType::Sku}, {"soft", CurrencyType::Soft}, {"hard", CurrencyType::Hard}};
  for (const auto& [name, type] : names)
    if (BuyInfo && strcasecmp(BuyInfo->Type.c_str(), name) == 0) return type;
  return CurrencyType::Unknown;
}

std::string ShopProduct::CurrencyAssetKey() const {
  return !BuyInfo || IsIap() || BuyInfo->Price == 0 || IsOfferBought ? "" : BuyInfo->Type;
}

}  // namespace Skelder
