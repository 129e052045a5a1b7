#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Lifetime.h"
#include "engine/World.h"
#include "services/AndroidBillingBinding.h"

namespace Skelder {

// A store for development, in place of the platform's: sells everything for nothing.
class DevelopmentBilling {
public:
  DevelopmentBilling(World& world, PlatformLibraries& libraries);

  // Asks the player whether to buy, as a store does. Without it each product is sold at once.
  std::function<void(const Vorn::ProductInfo&, std::function<void(bool buys)>)> AskPlayer;
  // A real store tells the backend of each purchase. This one asks the game to, before the purchase is
  // finished.
  Signal<const std::string& /*sku*/> Sold;

private:
  // Answers later, as a store does.
  void Answer(const std::string& method, const std::string& text);
  std::string Describe(const std::string& sku) const;  // empty for what isn't sold
  void Buy(const std::string& sku);
  void Finish(const std::string& sku, const char* result);

  World& _world;
  PlatformLibraries& _libraries;
  std::string _receiver;
  std::vector<std::string> _skus;
  bool _hasSold = false;
  int _orders = 0;
  Lifetime _lifetime;
};

}  // namespace Skelder
