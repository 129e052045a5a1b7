#include "metagame/MetagameClientFactory.h"

#include "services/ABTest.h"
#include "services/AnalyticsModule.h"
#include "services/CustomerSupport.h"
#include "services/DesktopConsent.h"
#include "services/DevelopmentBilling.h"
#include "services/GDPRHelper.h"
#include "services/PlayerProfile.h"
#include "services/RemoteConfig.h"
#include "services/SocialNetworkFile.h"

namespace Skelder {

MetagameClientFactory::MetagameClientFactory(World& game, IMetagameClient& client, MetagameClientQueue& queue,
                                             MetagameCacheCollection caches,
                                             std::shared_ptr<MetagameConfigCollection> config)
    : Game(game),
      Client(client),
      Queue(queue),
      Caches(std::move(caches)),
      Config(std::move(config)),
      _store(std::make_unique<StoreKit>(game.Service<Vorn::Iap>(), Caches.ShopCache->GetProductSKUs(),
                                        Caches.PlayerCache->PublicId())),
      _shopClient(std::make_unique<MetagameShopClient>(Queue, Caches, *_store, game)),
      _friendsClient(std::make_unique<MetagameFriendsClient>(client, queue, GetMetagameSyncClient(),
                                                             Caches.FriendsCache)),
      _saleReports(std::make_unique<SaleReports>(game, Queue, Caches, *_shopClient)) {
  game.Service<Vorn::PlayerProfile>().SetPlayerId(Caches.PlayerCache->PublicId());
  Queue.ResumeRequests();  // The caches are filled now.
}

std::unique_ptr<MetagameSyncClient> MetagameClientFactory::GetMetagameSyncClient() const {
  return std::make_unique<MetagameSyncClient>(Queue, Caches.PlayerCache, Game.Service<ISocialNetwork>());
}

void AddDeviceServices(World& game, Preferences& preferences) {
  game.AddServiceAs<ISocialNetwork, DevelopmentSocialNetwork>(
      DevelopmentSocialNetwork::FromEnvironment(preferences));
  auto& libraries = game.AddService<PlatformLibraries>();
  game.AddService<DevelopmentBilling>(game, libraries, preferences);
  AddDesktopConsent(game, preferences, libraries);
  game.AddService<Vorn::GDPRHelper>(libraries);
  auto& player = game.AddService<Vorn::PlayerProfile>(preferences);
  auto& analytics = game.AddService<Vorn::Analytics>(game, libraries, preferences, player);
  auto& remoteConfig = game.AddService<Vorn::RemoteConfig>(game, libraries, preferences);
  game.AddService<RemoteConfig>(remoteConfig);
  game.AddService<Vorn::ABTest>(remoteConfig, analytics, preferences);
  const auto& iap = game.AddService<Vorn::Iap>(game.AddService<Vorn::AndroidBillingBinding>(libraries),
                                               player, preferences);
  game.AddService<Vorn::CustomerSupport>(libraries, iap);
}

}  // namespace Skelder
