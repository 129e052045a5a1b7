#pragma once

#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/PlayerPreferences.h"
#include "metagame/MetagameCache.h"
#include "metagame/MetagameConfigCollection.h"
#include "services/DateTime.h"
#include "services/LocalizationManager.h"

namespace protos {
class DataOffer;
class DataOfferBundle;
}  // namespace protos

namespace Skelder {

// The offer that the shop shows first.
struct MetagameOffer {
  ShopProduct OfferProduct;
  int32_t Value = 0;  // how many times its price the offer is worth
  DateTime ExpirationDate;
  const std::string& ItemKey() const { return OfferProduct.ItemKey; }
  TimeSpan TimeRemaining(DateTime now) const { return ExpirationDate - now; }
};

class MetagameShopCache final : public MetagameCache<MetagameShopCache, protos::DataOfferBundle> {
public:
  static constexpr const char* SECTION_OFFERS = "0_section_offers";

  MetagameShopCache(const MetagameStoreConfig& config, PlayerPreferences& preferences)
      : _config(config), _preferences(preferences) {}

  void UpdateCache(const protos::DataOfferBundle& data) override;
  // Used if the backend's answer contains no offers.
  void ClearDailyOffers() { _dailyOffers.clear(); }

  void SetOfferBought(const std::string& productId);

  std::optional<MetagameOffer> PrimaryOffer;
  bool OffersExpired(DateTime now) const;
  // The primary offer and the daily ones, without the locked slots.
  std::vector<ShopProduct> Offers() const;
  // True while the device waits for the backend's offers. The present ones may have ended, and the answer
  // doesn't know a purchase that is made now.
  bool IsFetchingOffers = false;

  // Sections by key, including the daily offers if there are any. The second function returns all products in
  // the same order, with the daily offers last.
  MetagameStoreConfig::Sections GetShopSessionsList() const;
  std::vector<ShopProduct> GetShopProductsList() const;
  void SetViewDailyOffers();
  bool HasNewDailyOffers() const;
  std::vector<ShopProduct> FreeChestsToOpen() const;

  // The ids of products that are sold for money, and their prices as the store writes them.
  std::vector<std::string> GetProductSKUs() const;
  void SKUsLoadedSuccessfully(std::map<std::string, std::string> prices);
  std::string GetIAPPrice(const std::string& sku) const;
  bool PricesAreLoaded() const { return !_prices.empty(); }

  static float GetProductCost(const ShopProduct& product);
  std::string GetProductCostFormatted(const ShopProduct& product, const LocalizationManager& texts) const;
  // The smallest pack with enough gems, and the next larger one. If no pack has enough, this is the largest
  // one.
  std::optional<std::pair<ShopProduct, ShopProduct>> IapOfferForMissingGems(int32_t missingGems) const;

private:
  const MetagameStoreConfig& _config;
  PlayerPreferences& _preferences;
  std::vector<ShopProduct> _dailyOffers;  // followed by placeholders for locked slots
  std::map<std::string, std::string> _prices;
};

// "Purchased", "Free" or the price.
std::string GetPriceString(const ShopProduct& product, const LocalizationManager& texts);

}  // namespace Skelder
