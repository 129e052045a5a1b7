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

// The one offer that the shop puts first.
struct MetagameOffer {
  ShopProduct OfferProduct;
  int32_t Value = 0;  // how many times its price it is worth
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
  // When the answer held none.
  void ClearDailyOffers() { _dailyOffers.clear(); }

  void SetOfferBought(const std::string& productId);

  std::optional<MetagameOffer> PrimaryOffer;
  bool OffersExpired(DateTime now) const;

  // Sections by key, the daily offers among them when there are any; and all their products in that order,
  // the daily offers last.
  MetagameStoreConfig::Sections GetShopSessionsList() const;
  std::vector<ShopProduct> GetShopProductsList() const;
  void SetViewDailyOffers();
  bool HasNewDailyOffers() const;
  int32_t FreeChestsToOpenCount() const;

  // The products that the store sells for money, with its own price texts.
  std::vector<std::string> GetProductSKUs() const;
  void SKUsLoadedSuccessfully(std::map<std::string, std::string> prices);
  std::string GetIAPPrice(const std::string& sku) const;
  bool PricesAreLoaded() const { return !_prices.empty(); }

  static float GetProductCost(const ShopProduct& product);
  std::string GetProductCostFormatted(const ShopProduct& product, const LocalizationManager& texts) const;
  // The smallest pack that covers the gems, and the next larger one beside it; the largest when none covers
  // them.
  std::optional<std::pair<ShopProduct, ShopProduct>> IapOfferForMissingGems(int32_t missingGems) const;

private:
  const MetagameStoreConfig& _config;
  PlayerPreferences& _preferences;
  std::vector<ShopProduct> _dailyOffers;  // then placeholders for the slots still locked
  std::map<std::string, std::string> _prices;
};

// "Purchased", "Free" or the price.
std::string GetPriceString(const ShopProduct& product, const LocalizationManager& texts);

}  // namespace Skelder
