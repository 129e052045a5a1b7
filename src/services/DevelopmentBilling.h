#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Lifetime.h"
#include "engine/Preferences.h"
#include "engine/World.h"
#include "services/AndroidBillingBinding.h"

namespace Skelder {

// A store for development, which replaces the platform's. It sells everything for free.
class DevelopmentBilling {
public:
  DevelopmentBilling(World& world, PlatformLibraries& libraries, Preferences& preferences);

  // Asks whether the player wants to buy, as a store does. Without this function, each product is sold at
  // once.
  std::function<void(const Vorn::ProductInfo&, std::function<void(bool buys)>)> AskPlayer;

  // A real store reports each sale to the backend. This store lets the game report it, right before the
  // purchase is finished. The device remembers the sale until SetReported.
  struct Sale {
    std::string Order, Sku;
    std::string PlayerId;  // the player who has paid
  };
  Signal<const Sale&> Sold;
  std::vector<Sale> UnreportedSales() const;
  void SetReported(const std::string& order);

private:
  // Answers on a later frame, as a store does.
  void Answer(const std::string& method, const std::string& text);
  std::string Describe(const std::string& sku) const;  // empty for products that the store doesn't sell
  void Buy(const std::string& sku);
  void Finish(const Sale& sale, const char* result);
  void Store(const std::vector<Sale>& unreported);

  World& _world;
  PlatformLibraries& _libraries;
  Preferences& _preferences;
  std::string _receiver;
  std::string _playerId;
  std::vector<std::string> _skus;
  bool _hasSold = false;
  Lifetime _lifetime;
};

}  // namespace Skelder
