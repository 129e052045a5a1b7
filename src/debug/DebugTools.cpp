#include "debug/DebugTools.h"

#include <algorithm>

#include "core/DebugOptions.h"
#include "engine/net/DatagramRelay.h"
#include "engine/net/Network.h"
#include "engine/view/Window.h"
#include "match/DebugInputController.h"

namespace Skelder {

namespace {

// Sends the cheats of the own player to the match server. The player's own component has no keys, since
// servers have it too.
class DebugKeys final : public IWorldService {
public:
  DebugKeys(World& world, const IWindow& window)
      : _window(window),
        _client(Network::Of(world).Client),
        _button(DebugOptions::Of(world).KillAllBotsCallback.Connect([this] { _isButtonPressed = true; })) {}

  void BeforeFrame() override {
    const bool isButtonPressed = std::exchange(_isButtonPressed, false);
    const NetworkIdentity* player = _client.IsActive() ? _client.LocalPlayer() : nullptr;
    auto* cheats = player ? player->GetObject().Get<DebugInputController>() : nullptr;
    if (!cheats) return;
    if (isButtonPressed || IsPressed(Key::K)) cheats->CmdKillBots();
    if (IsPressed(Key::L)) cheats->CmdKillTeam();
    if (!_window.Input().IsHeld(Key::Shift)) return;
    if (IsPressed(Key::A)) {
      cheats->CmdTakeDamage();
    } else if (IsPressed(Key::B)) {
      cheats->CmdHeal();
    }
  }

private:
  bool IsPressed(Key key) const {
    return std::ranges::any_of(_window.Input().Keys, [&](const KeyEvent& event) {
      return event.Which == key && event.Down && !event.IsRepeat;
    });
  }

  const IWindow& _window;
  NetworkClient& _client;
  bool _isButtonPressed = false;
  Connection _button;
};

// A connection that is as bad as the panel says, whenever that changes.
class WorseLink final : public ILink {
public:
  WorseLink(const DebugOptions& debug, const HostAndPort& server)
      : _debug(debug),
        _relay({.Server = server, .Line = Line()}),
        _link(ConnectByEnet("127.0.0.1", _relay.Port())) {}

  bool Poll(Event& event) override {
    _relay.SetLine(Line());
    return _link->Poll(event);
  }
  void Send(PeerId peer, Channel channel, std::span<const uint8_t> data) override {
    _link->Send(peer, channel, data);
  }
  void Flush() override { _link->Flush(); }
  void Close(PeerId peer) override { _link->Close(peer); }
  int32_t PingMilliseconds() const override { return _link->PingMilliseconds(); }

private:
  DatagramRelay::Line Line() const {
    return {.ToServer = {.DelayMilliseconds = static_cast<double>(_debug.OutLatencyMs),
                         .LossPercent = static_cast<double>(_debug.OutLossMs)},
            .ToClients = {.DelayMilliseconds = static_cast<double>(_debug.InLatencyMs),
                          .LossPercent = static_cast<double>(_debug.InLoss)}};
  }

  const DebugOptions& _debug;
  DatagramRelay _relay;  // hands on the link's goodbye
  std::unique_ptr<ILink> _link;
};

}  // namespace

void AddDebugTools(World& world, const IWindow& window) {
  DebugOptions& debug = DebugOptions::Of(world);
  debug.CheatsEnabled = true;
  world.AddService<DebugKeys>(world, window);
  Network::Of(world).Dial = [&debug](const std::string& host, uint16_t port) -> std::unique_ptr<ILink> {
    try {
      return std::make_unique<WorseLink>(debug, HostAndPort{host, port});
    } catch (const std::runtime_error& problem) {
      LogError(std::string("the debug panel can't change this connection: ") + problem.what());
      return ConnectByEnet(host, port);
    }
  };
}

}  // namespace Skelder
