#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Lifetime.h"
#include "engine/Preferences.h"
#include "engine/World.h"
#include "services/AndroidBillingBinding.h"

namespace Skelder {

// A store for development, in place of the platform's: sells everything for nothing.
class DevelopmentBilling {
public:
  DevelopmentBilling(World& world, PlatformLibraries& libraries, Preferences& preferences);

  // Asks the player whether to buy, as a store does. Without it each product is sold at once.
  std::function<void(const Vorn::ProductInfo&, std::function<void(bool buys)>)> AskPlayer;

  // A real store tells the backend of each sale. This one lets the game do so, right before the purchase is
  // finished, and remembers the sale on the device until SetReported.
  struct Sale {
    std::string Order, Sku;
    std::string PlayerId;  // who has paid
  };
  Signal<const Sale&> Sold;
  std::vector<Sale> UnreportedSales() const;
  void SetReported(const std::string& order);

private:
  // Answers later, as a store does.
  void Answer(const std::string& method, const std::string& text);
  std::string Describe(const std::string& sku) const;  // empty for what isn't sold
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
