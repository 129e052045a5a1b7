#pragma once

#include <memory>

#include "engine/Lifetime.h"
#include "engine/World.h"
#include "metagame/IMetagameClient.h"
#include "metagame/Player.h"
#include "metagame/SyncPlayer.h"
#include "services/DeviceInfoRetriever.h"

namespace Skelder {

// Replaces the backend during the first run, while there is no account yet. It answers the few routes that
// the first run needs. The progress is kept in the preferences until the next login hands it over to the
// backend.
class LocalMetagameClient final : public IMetagameClient {
public:
  LocalMetagameClient(World& world, Player& player, DeviceInfoRetriever& device);
  ~LocalMetagameClient() override;

  const SyncPlayer& Record() const { return _record; }

  Connection Subscribe(const std::string&, PushCallback) override { return {}; }
  void Unsubscribe(const std::string&) override {}
  bool IsConnected() const override { return true; }
  int ConnectionNumber() const override { return 1; }
  void Connect() override;
  void Reconnect() override { Connect(); }
  void Disconnect() override {}
  void ForceDisconnect() override {}
  void Dispose() override {}
  void HealthCheck(std::function<void()> success, ErrorCallback failure) override;
  void Request(const std::string& route, std::string payload, AnswerCallback answered,
               ErrorCallback failed) override;

private:
  struct Handlers;
  void Store() { _record.Save(_player.Store(), _player.LocalPlayerKey()); }
  void HandOver();

  World& _world;
  Player& _player;
  SyncPlayer _record;
  std::unique_ptr<Handlers> _handlers;
  Lifetime _lifetime;
};

}  // namespace Skelder
