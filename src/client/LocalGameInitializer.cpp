#include "client/LocalGameInitializer.h"

#include "metagame/LocalMetagameClient.h"

namespace Skelder {

std::unique_ptr<IMetagameClient> LocalGameInitializer::MakeClient() {
  return std::make_unique<LocalMetagameClient>(_game, _account, _game.Service<DeviceInfoRetriever>());
}

std::unique_ptr<MetagameLoaderClient> LocalGameInitializer::MakeLoader() {
  return std::make_unique<MetagameLoaderClient>(
      _game, _account, _game.Service<PlayerPreferences>(),
      std::make_unique<MetagameLoginClient>(*_client, _account, _game.Service<DeviceInfoRetriever>()),
      nullptr, std::make_unique<LocalMetagameConfigClient>(), _setup.Analytics);
}

}  // namespace Skelder
