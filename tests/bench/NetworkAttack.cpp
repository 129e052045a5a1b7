// Links: net enet
#include <algorithm>
#include <atomic>
#include <benchmark/benchmark.h>
#include <enet/enet.h>
#include <thread>

#include "engine/net/NetworkBehaviour.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {
namespace {

constexpr uint16_t Port = 27788;
constexpr int PacketsBeforeComingBack = 100;

// Opens as many connections as a server accepts, on its own thread. A third of them send invalid data, a
// third too many valid packets, and a third nothing. Clients that are disconnected connect again.
class Attackers {
public:
  explicit Attackers(size_t count) : _count(count), _thread([this] { Run(); }) {}
  ~Attackers() {
    _stopping = true;
    _thread.join();
  }
  std::atomic<uint64_t> Packets = 0, Connections = 0;

private:
  void Run() {
    ENetAddress server{};
    enet_address_set_host(&server, "127.0.0.1");
    server.port = Port;
    ENetHost* host = enet_host_create(nullptr, _count, 2, 0, 0);
    for (size_t i = 0; i < _count; i++) enet_host_connect(host, &server, 2, 0);
    const uint8_t rubbish[64] = {1, 2, 3, 4, 5, 200, 201};
    const uint8_t ping[] = {0, 0, 0, 0, 3, 21, 1, 0};
    while (!_stopping) {
      ENetEvent event;
      while (enet_host_service(host, &event, 0) > 0) {
        if (event.type == ENET_EVENT_TYPE_RECEIVE) enet_packet_destroy(event.packet);
        if (event.type == ENET_EVENT_TYPE_CONNECT) Connections++;
        if (event.type == ENET_EVENT_TYPE_DISCONNECT) enet_host_connect(host, &server, 2, 0);
      }
      for (size_t i = 0; i < host->peerCount; i++) {
        ENetPeer& peer = host->peers[i];
        if (peer.state != ENET_PEER_STATE_CONNECTED || i % 3 == 0) continue;
        ENetPacket* packet = i % 3 == 1 ? enet_packet_create(rubbish, sizeof(rubbish), 0)
                                        : enet_packet_create(ping, sizeof(ping), 0);
        if (enet_peer_send(&peer, 1, packet) != 0) enet_packet_destroy(packet);
        if (++Packets % PacketsBeforeComingBack == 0) {
          enet_peer_reset(&peer);
          enet_host_connect(host, &server, 2, 0);
        }
      }
      enet_host_flush(host);
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    enet_host_destroy(host);
  }

  size_t _count;
  std::atomic<bool> _stopping = false;
  std::thread _thread;
};

struct Busy : GameNetworkBehaviour, IGameFixedUpdateObserver {
  Synced<int16_t> Health{this}, Shield{this};
  Synced<Vec2> Aim{this};
  void FixedUpdateLoop() override {
    int32_t now = Tick().Value;
    Health = static_cast<int16_t>(now);
    Shield = static_cast<int16_t>(now * 3);
    Aim = Vec2{static_cast<float>(now), 1};
    // Stands for the other work of a step.
    for (int i = 0; i < 1000; i++) benchmark::DoNotOptimize(_work += static_cast<float>(i) * 0.1f);
  }
  float _work = 0;
};

// Steps run at their normal speed, because an attack costs a certain amount per second. The median counts,
// because these machines are also used by others.
void ServerStepUnderAttack(benchmark::State& state) {
  World world;
  GameCore::Of(world).Setup({});
  Network& network = Network::Of(world);
  network.Server.Start(network.Listen(Port));
  for (int i = 0; i < 50; i++) {
    SceneObject& object = world.Create("thing");
    object.Add<NetworkIdentity>();
    object.Add<Busy>();
    network.Server.Spawn(object);
  }
  std::unique_ptr<Attackers> attackers;
  if (state.range(0) > 0) attackers = std::make_unique<Attackers>(static_cast<size_t>(state.range(0)));
  std::vector<double> times;
  for (auto _ : state) {
    auto before = std::chrono::steady_clock::now();
    world.FixedStep();
    double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - before).count();
    times.push_back(seconds);
    state.SetIterationTime(seconds);
    std::this_thread::sleep_for(std::chrono::milliseconds(16));
  }
  std::sort(times.begin(), times.end());
  state.counters["median_us"] = times[times.size() / 2] * 1e6;
  state.counters["p90_us"] = times[times.size() * 9 / 10] * 1e6;
  if (attackers) {
    state.counters["packets"] = static_cast<double>(attackers->Packets);
    state.counters["connections"] = static_cast<double>(attackers->Connections);
  }
}
BENCHMARK(ServerStepUnderAttack)
    ->ArgName("attackers")
    ->Arg(0)
    ->Arg(200)
    ->Iterations(300)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Skelder
