#pragma once

#include "metagame/MetagameShopClient.h"
#include "services/DevelopmentBilling.h"

namespace Skelder {

// Reports the sales of the development store to the backend. Reports without an answer are repeated, also in
// the next run. The backend books each order once.
class SaleReports {
public:
  SaleReports(World& game, MetagameClientQueue& queue, MetagameCacheCollection caches,
              MetagameShopClient& shop);

private:
  // `givenOn` is the number of the connection on which the player got the goods, or 0. If the caches were
  // reloaded since then, the goods are gone from them, unless the backend knew the order. `refused` is called
  // if the backend doesn't accept the sale. A reload then takes the goods back.
  void Report(const DevelopmentBilling::Sale& sale, int givenOn, const CodeCallback& refused);

  World& _game;
  MetagameClientQueue& _queue;
  const MetagameCacheCollection _caches;
  MetagameShopClient& _shop;
  DevelopmentBilling& _store;
  Connection _sold;
  Lifetime _lifetime;
};

}  // namespace Skelder
