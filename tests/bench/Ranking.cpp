// Links: backend protocol
#include <benchmark/benchmark.h>

#include "PlayerRoutes.h"
#include "engine/WholeFile.h"
#include "metagame/Routes.h"
#include "protocol/config_game_info.pb.h"
#include "protocol/default_args.pb.h"
#include "protocol/get_top_global_args.pb.h"

namespace Skelder {
namespace {

constexpr int RankedPlayers = 100'000;

struct RankedBackend {
  RankedBackend() {
    auto config = std::make_unique<protos::ConfigGameInfo>();
    config->ParseFromString(ReadWholeFile(SKELDER_BUILD_DIR "/content/game-config/development.pb").value());
    Config = std::make_unique<MetagameConfigCollection>(std::move(config));
    PlayerStore::Transaction all(Store);
    for (int i = 0; i < RankedPlayers; i++) {
      protos::AuthenticatePlayerAnswer state;
      state.mutable_dataplayer()->set_name("Player" + std::to_string(i));
      for (const char* id : {"gorilla", "cat", "turtle", "panda", "lion"})
        state.mutable_datainventory()->add_characters()->set_id(id);
      const std::string id = "player-" + std::to_string(i);
      Store.Add({.Id = id, .State = state.SerializeAsString()});
      Store.Rank("", {id, 1 + i * 7919 % 3000});
    }
    all.Commit();
  }

  template <class Route, class Request>
  std::string Answer(const Route& route, const Request& asked) {
    auto record = Store.FindById("player-5").value();
    protos::AuthenticatePlayerAnswer stored;
    PlayerCaches state(*Config, Time, stored);
    PlayerRequest request{record, state, stored, Store, {}, Draws, {}, false, Parties, Network, 0};
    return Routes.Answer(request, route.Name, asked.SerializeAsString()).value();
  }

  SystemTimeSource SystemTime;
  Clock Time{SystemTime};
  std::unique_ptr<MetagameConfigCollection> Config;
  PlayerStore Store{":memory:"};
  Teams Parties;
  SocialNetworkFile Network;
  Random Draws{1};
  RouteHandlers<PlayerRequest> Routes = PlayerRoutes();
};

void RankingPage(benchmark::State& state) {
  static RankedBackend backend;
  protos::GetTopGlobalArgs page;
  page.set_page(static_cast<int32_t>(state.range(0)));
  page.set_pagesize(100);
  for (auto _ : state) benchmark::DoNotOptimize(backend.Answer(Routes::GetTopGlobal, page));
}
BENCHMARK(RankingPage)->Arg(0)->Arg(999)->Unit(benchmark::kMillisecond);

void OwnRank(benchmark::State& state) {
  static RankedBackend backend;
  for (auto _ : state)
    benchmark::DoNotOptimize(backend.Answer(Routes::GetPositionInCharRanking, protos::DefaultArgs()));
}
BENCHMARK(OwnRank)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Skelder
