#pragma once

#include "metagame/MetagameShopClient.h"
#include "services/DevelopmentBilling.h"

namespace Skelder {

// Tells the backend what the development store has sold. A report without an answer is repeated, also by the
// next run: the backend books each order once.
class SaleReports {
public:
  SaleReports(World& game, MetagameClientQueue& queue, MetagameCacheCollection caches,
              MetagameShopClient& shop);

private:
  // `givenOn` is the connection whose caches got the goods when they were bought, or none. A reload since
  // then has taken them back, unless the backend knew the order.
  void Report(const DevelopmentBilling::Sale& sale, int givenOn);

  World& _game;
  MetagameClientQueue& _queue;
  const MetagameCacheCollection _caches;
  MetagameShopClient& _shop;
  DevelopmentBilling& _store;
  Connection _sold;
  Lifetime _lifetime;
};

}  // namespace Skelder
