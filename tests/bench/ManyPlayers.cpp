// Links: backend player_device
#include <benchmark/benchmark.h>
#include <random>

#include "../backend/BackendProcess.h"
#include "PlayerStore.h"
#include "ProcessFigures.h"
#include "engine/rpc/ClusterClient.h"
#include "protocol/authenticate_player_answer.pb.h"
#include "protocol/enter_room_args.pb.h"
#include "protocol/player.pb.h"
#include "protocol/player_exit_args.pb.h"
#include "protocol/player_position_in_ranking.pb.h"

namespace Skelder {
namespace {

// A backend with 100,000 players in its ranking, one of them, and results of the last week.
struct BusyBackend {
  explicit BusyBackend(int results = 0) {
    {
      PlayerStore store(Folder + "/players.db");
      PlayerStore::Transaction all(store);
      for (int i = 0; i < 100'000; i++) {
        protos::AuthenticatePlayerAnswer state;
        state.mutable_dataplayer()->set_name("Player" + std::to_string(i));
        for (const char* id : {"gorilla", "cat", "turtle", "panda", "lion"})
          state.mutable_datainventory()->add_characters()->set_id(id);
        const std::string id = "player-" + std::to_string(i);
        store.Add({.Id = id, .State = state.SerializeAsString()});
        store.Rank("", {id, 1 + i * 7919 % 3000});
      }
      const int64_t today = std::time(nullptr) / (24 * 60 * 60);
      for (int i = 0; i < results; i++) store.AddResult(NewResult(), today - i % 7);
      all.Commit();
    }
    Process.emplace(Folder, Addresses);
    Asking.emplace(Folder, Addresses);
    if (!Asking->Start()) throw std::runtime_error(Asking->Failure);
  }

  ~BusyBackend() {
    Process.reset();
    std::filesystem::remove_all(Folder);
  }

  void Await(const bool& done) {
    while (!done) {
      Asking->Game.Dispatcher.Run();
      std::this_thread::yield();
    }
  }

  std::mt19937_64 NewResult;  // returns its id
  const std::string Folder = NewFolder("-ranking");
  Ports Addresses;
  std::optional<BackendProcess> Process;
  std::optional<Device> Asking;
};

// Loads the first page and the last.
void RankingPage(benchmark::State& state) {
  BusyBackend backend;
  const double before = ProcessorSeconds(backend.Process->Id());
  const auto client = backend.Asking->Factory->GetRankingClient();
  for (auto _ : state) {
    bool done = false;
    client.GetRankingPlayers(static_cast<int32_t>(state.range(0)), [&](const auto&) { done = true; });
    backend.Await(done);
    state.PauseTiming();  // the backend reads at most one request from a player every 2 ms
    std::this_thread::sleep_for(std::chrono::milliseconds(3));
    state.ResumeTiming();
  }
  // On a busy machine, this is more reliable than the time.
  state.counters["backend_cpu_ms"] = benchmark::Counter(
      (ProcessorSeconds(backend.Process->Id()) - before) * 1000, benchmark::Counter::kAvgIterations);
}
BENCHMARK(RankingPage)->Arg(0)->Arg(999)->Unit(benchmark::kMillisecond)->UseRealTime();

// A player enters a match, and the match server reports its result.
void ResultOfAMatch(benchmark::State& state) {
  BusyBackend backend(700'000);
  ClusterClient server("127.0.0.1", backend.Process->ClusterPort());
  protos::EnterRoomArgs player;
  player.set_parameter(backend.Asking->Account.AccessToken());
  protos::PlayerExitArgs result;
  result.set_playerid(backend.Asking->Account.PublicId());
  result.set_scoredelta(1);
  for (auto _ : state) {
    server.Call(std::string(Routes::PlayerEnterRoom.Name), player.SerializeAsString());
    server.Call(std::string(Routes::PlayerExitRoom.Name), result.SerializeAsString(), 5, backend.NewResult());
  }
}
BENCHMARK(ResultOfAMatch)->Unit(benchmark::kMicrosecond)->UseRealTime()->Iterations(1000);

}  // namespace
}  // namespace Skelder
