#include "metagame/MetagameShopCache.h"

#include <algorithm>

#include "engine/Numbers.h"
#include "protocol/data_offer_bundle.pb.h"

namespace Skelder {

namespace {
constexpr int32_t SlotsInRow = 3;
constexpr uint64_t LatestEpoch = 253'402'300'799;  // the end of the year 9999
}  // namespace

void MetagameShopCache::UpdateCache(const protos::DataOfferBundle& data) {
  ClearDailyOffers();
  for (const auto& offer : data.offers()) {
    if (offer.section() == "primary") {
      PrimaryOffer = {ShopProduct(offer.product(), "", true, offer.bought()), ClampTo<int32_t>(offer.value()),
                      FromEpoch(static_cast<int64_t>(std::min(data.expiration(), LatestEpoch)))};
    } else {
      _dailyOffers.emplace_back(offer.product(), SECTION_OFFERS, true, offer.bought());
    }
  }
  const auto count = static_cast<int32_t>(_dailyOffers.size());
  if (count % SlotsInRow != 0)
    for (int32_t slot = count; slot < _config.GetMaxDailyOfferSlots(); slot++)
      _dailyOffers.emplace_back(_config.GetUnlockLeagueForSlot(slot), SECTION_OFFERS);
  NotifyObservers();
}

void MetagameShopCache::SetOfferBought(const std::string& productId) {
  for (ShopProduct& offer : _dailyOffers)
    if (offer.ProductId == productId) offer.SetBought();
  if (PrimaryOffer && PrimaryOffer->OfferProduct.ProductId == productId)
    PrimaryOffer->OfferProduct.SetBought();
  NotifyObservers();
}

bool MetagameShopCache::OffersExpired(DateTime now) const {
  return !PrimaryOffer || PrimaryOffer->TimeRemaining(now) <= TimeSpan::zero();
}

std::vector<ShopProduct> MetagameShopCache::Offers() const {
  std::vector<ShopProduct> offers;
  if (PrimaryOffer) offers.push_back(PrimaryOffer->OfferProduct);
  std::ranges::copy_if(_dailyOffers, std::back_inserter(offers),
                       [](const ShopProduct& offer) { return !offer.IsOfferLocked(); });
  return offers;
}

MetagameStoreConfig::Sections MetagameShopCache::GetShopSessionsList() const {
  auto sections = _config.GetConfigShopSessionsList();
  if (!_dailyOffers.empty()) sections[SECTION_OFFERS] = _dailyOffers;
  return sections;
}

std::vector<ShopProduct> MetagameShopCache::GetShopProductsList() const {
  auto products = _config.GetConfigShopProductsList();
  products.insert(products.end(), _dailyOffers.begin(), _dailyOffers.end());
  return products;
}

void MetagameShopCache::SetViewDailyOffers() {
  if (HasNewDailyOffers()) _preferences.ForgetDailyOffers();
  for (const ShopProduct& offer : _dailyOffers) _preferences.ViewDailyOffer(offer.ProductId);
  NotifyObservers();
}
bool MetagameShopCache::HasNewDailyOffers() const {
  return std::any_of(_dailyOffers.begin(), _dailyOffers.end(), [&](const ShopProduct& offer) {
    return !_preferences.CheckDailyOfferViewed(offer.ProductId);
  });
}

std::vector<ShopProduct> MetagameShopCache::FreeChestsToOpen() const {
  auto products = GetShopProductsList();
  std::erase_if(products, [](const ShopProduct& product) {
    return product.IsOfferBought || !product.BuyInfo || product.BuyInfo->Price != 0;
  });
  return products;
}

std::vector<std::string> MetagameShopCache::GetProductSKUs() const {
  std::vector<std::string> skus;
  for (const ShopProduct& product : GetShopProductsList())
    if (product.IsIap()) skus.push_back(product.GetSku());
  if (PrimaryOffer && PrimaryOffer->OfferProduct.IsIap()) skus.push_back(PrimaryOffer->OfferProduct.GetSku());
  skus.insert(skus.end(), _config.ConfigSkusExtras.begin(), _config.ConfigSkusExtras.end());
  return skus;
}

void MetagameShopCache::SKUsLoadedSuccessfully(std::map<std::string, std::string> prices) {
  std::erase_if(prices, [](const auto& entry) { return entry.second.empty(); });
  if (prices == _prices) return;
  _prices = std::move(prices);
  NotifyObservers();
}
std::string MetagameShopCache::GetIAPPrice(const std::string& sku) const {
  const auto found = _prices.find(sku);
  return found == _prices.end() ? "" : found->second;
}

float MetagameShopCache::GetProductCost(const ShopProduct& product) {
  return product.BuyInfo ? static_cast<float>(product.BuyInfo->Price) : 0;
}

std::string MetagameShopCache::GetProductCostFormatted(const ShopProduct& product,
                                                       const LocalizationManager& texts) const {
  if (product.IsOfferLocked()) return "";
  return product.IsIap() && !product.IsOfferBought ? GetIAPPrice(product.GetSku())
                                                   : GetPriceString(product, texts);
}

std::string GetPriceString(const ShopProduct& product, const LocalizationManager& texts) {
  if (product.IsOfferBought) return texts.GetLocalizedString("Purchased");
  const int32_t price = product.BuyInfo ? product.BuyInfo->Price : 0;
  return price == 0 ? texts.GetLocalizedString("Free") : std::to_string(price);
}

std::optional<std::pair<ShopProduct, ShopProduct>> MetagameShopCache::IapOfferForMissingGems(
    int32_t missingGems) const {
  std::vector<ShopProduct> packs;
  // Players only see the gems, so a bundle that also contains an animal is no pack.
  for (ShopProduct& product : GetShopProductsList())
    if (product.IsIap() && product.Rewards.size() == 1 && GetGemRewards(product.Rewards) > 0)
      packs.push_back(std::move(product));
  if (packs.empty()) return std::nullopt;
  std::stable_sort(packs.begin(), packs.end(), [](const ShopProduct& left, const ShopProduct& right) {
    return GetGemRewards(left.Rewards) < GetGemRewards(right.Rewards);
  });
  const auto covers = std::find_if(packs.begin(), packs.end(), [&](const ShopProduct& pack) {
    return GetGemRewards(pack.Rewards) >= missingGems;
  });
  if (covers == packs.end() || covers + 1 == packs.end()) return std::pair(packs.back(), packs.back());
  return std::pair(*covers, *(covers + 1));
}

}  // namespace Skelder
