#pragma once

#include <functional>
#include <string>

#include "metagame/IMetagameClient.h"
#include "metagame/Player.h"
#include "services/DeviceInfoRetriever.h"

namespace protos {
class AuthenticatePlayerAnswer;
}

namespace Skelder {

class MetagameLoginClient {
public:
  MetagameLoginClient(IMetagameClient& client, const Player& player, DeviceInfoRetriever& device)
      : _client(client), _player(player), _device(device) {}

  // An empty token registers a new player. The marker ToHandOver also hands over the progress of the first
  // run.
  void AuthenticatePlayer(const std::string& accessToken,
                          std::function<void(const protos::AuthenticatePlayerAnswer&)> success,
                          CodeCallback failure);

private:
  IMetagameClient& _client;
  const Player& _player;
  DeviceInfoRetriever& _device;
};

}  // namespace Skelder
