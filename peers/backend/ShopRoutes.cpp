#include <algorithm>

#include "Offers.h"
#include "RoutesOfAreas.h"
#include "protocol/default_answer.pb.h"
#include "protocol/get_offer_bundle_answer.pb.h"
#include "protocol/purchase_answer.pb.h"
#include "protocol/purchase_args.pb.h"
#include "protocol/purchase_offer_args.pb.h"

namespace Skelder {

namespace {

protos::PurchaseAnswer Buy(PlayerRequest& request, const ShopProduct& product) {
  auto& player = request.State.Player;
  const ShopCurrency price = product.GetConfigPrice();
  if (product.IsIap() || !product.BuyInfo) Refuse(product.ProductId + " isn't sold for gold or gems");
  if (player.Gold < price.Gold || player.Gems < price.Gems)
    Refuse("the player can't pay for " + product.ProductId);
  player.SpendGold(price.Gold);
  player.SpendGems(price.Gems);
  request.State.Grant(product.Rewards);
  return Giving<protos::PurchaseAnswer>(product.Rewards);
}

// An offer that can still be bought, or none.
template <class Wanted>
protos::DataOffer* FindOffer(PlayerRequest& request, Wanted isWanted) {
  auto& bundle = *request.Stored.mutable_dataofferbundle();
  if (std::cmp_less_equal(bundle.expiration(), request.Now)) return nullptr;
  for (auto& offer : *bundle.mutable_offers())
    if (!offer.bought() && isWanted(offer.product())) return &offer;
  return nullptr;
}

protos::PurchaseAnswer PurchaseOffer(PlayerRequest& request, const protos::PurchaseOfferArgs& args) {
  auto* offer = FindOffer(request, [&](const auto& product) { return product.id() == args.offerid(); });
  if (!offer) Refuse("there is no such offer any more: " + args.offerid());
  auto answer = Buy(request, ShopProduct(offer->product(), "", true, false));
  offer->set_bought(true);
  return answer;
}

protos::PurchaseAnswer Purchase(PlayerRequest& request, const protos::PurchaseArgs& args) {
  const auto& sections = request.State.Config.StoreConfig.GetConfigShopSessionsList();
  const auto section = sections.find(args.productsection());
  if (section == sections.end()) Refuse("the shop has no section " + args.productsection());
  const auto product = std::ranges::find(section->second, args.productid(), &ShopProduct::ProductId);
  if (product == section->second.end()) Refuse("the shop has no product " + args.productid());
  return Buy(request, *product);
}

// A real store would tell of its sales itself. Only who lets players cheat believes their devices.
protos::DefaultAnswer ReportSale(PlayerRequest& request, const protos::DefaultArgs& args) {
  const auto refused = With<protos::DefaultAnswer>(QuentaCodes::PRECONDITION_FAILED);
  const std::string& sku = args.parameter();
  if (!request.Cheats || sku.empty()) return refused;
  auto* offer = FindOffer(request, [&](const auto& product) { return product.buyinfo().info() == sku; });
  if (offer) {
    request.State.Grant(ToRewards(offer->product().rewards()));
    offer->set_bought(true);
    return With<protos::DefaultAnswer>(QuentaCodes::OK);
  }
  // An offer of gold and gems may have ended while the player was still paying.
  const MetagameStoreConfig& store = request.State.Config.StoreConfig;
  auto sold = store.GetConfigShopProductsList();
  for (const auto& [product, value] : store.FirstOffers)
    if (RewardsOf(product.Rewards, RewardCategory::Currency).size() == product.Rewards.size())
      sold.push_back(product);
  for (const ShopProduct& product : sold) {
    if (product.GetSku() != sku) continue;
    request.State.Grant(product.Rewards);
    return With<protos::DefaultAnswer>(QuentaCodes::OK);
  }
  return refused;
}

}  // namespace

void AddShopRoutes(Routed& routes) {
  routes.On(Routes::GetOfferBundle, [](PlayerRequest& request, const protos::DefaultArgs&) {
    auto& bundle = *request.Stored.mutable_dataofferbundle();
    RenewOffers(bundle, request.State, request.Now, request.Draws);
    protos::GetOfferBundleAnswer answer;
    *answer.mutable_dataofferbundle() = bundle;
    return answer;
  });
  routes.On(Routes::PurchaseOffer, PurchaseOffer);
  routes.On(Routes::Purchase, Purchase);
  routes.On(Routes::ReportSale, ReportSale);
}

}  // namespace Skelder
