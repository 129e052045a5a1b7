// Links: client protocol
#include <benchmark/benchmark.h>

#include "../support/FirstRun.h"
#include "NoView.h"
#include "client/AppDelegate.h"
#include "client/Client.h"
#include "protocol/friend_profile.pb.h"
#include "protocol/get_relationships_response.pb.h"
#include "screens/Menus.h"
#include "screens/ranking/RankingView.h"
#include "services/GDPRHelper.h"

namespace Skelder {
namespace {

// The friends' screen of a player with a hundred friends, half of whom are online.
struct FriendsSeen {
  FriendsSeen() {
    Game.GetWorld().Service<Vorn::GDPRHelper>().GrantConsent();  // some countries ask for it first
    while (!App.Screens()) Frame();
    SkipLesson(*App.Screens());
    while (!Game.GetWorld().FindAll<LoadingView>().empty()) Frame();
    protos::GetRelationshipsResponse list;
    for (int i = 0; i < 100; i++) {
      auto& each = *list.add_friends();
      each.set_id(std::to_string(i));
      each.set_name("Friend " + std::to_string(i));
      each.set_onlinestatus(i % 2 ? protos::ONLINE : protos::OFFLINE);
    }
    Friends().UpdateCache(list);
    App.Screens()->Open(Skelder::Friends);
    for (int i = 0; i < 600; i++) Frame();  // the rows have appeared
  }
  MetagameFriendsCache& Friends() { return *App.Screens()->Shared.Clients.Caches.FriendsCache; }
  void Frame() {
    Game.GetWorld().Frame(1. / 60);
    Game.GetWorld().Service<CanvasSystem>().Draw();
  }
  Client Game{{.FrameRate = 1000}, std::make_unique<NoView>()};
  AppDelegate App{Game, BackendAddress{}};
};

void FrameOfTheFriends(benchmark::State& state) {
  FriendsSeen friends;
  for (auto _ : state) friends.Frame();
}
BENCHMARK(FrameOfTheFriends)->Unit(benchmark::kMicrosecond);

// A friend starts or ends a match.
void NewsOfAFriend(benchmark::State& state) {
  FriendsSeen friends;
  protos::FriendProfile news;
  news.set_id("51");
  for (auto _ : state) {
    news.set_onlinestatus(news.onlinestatus() == protos::BATTLE ? protos::ONLINE : protos::BATTLE);
    friends.Friends().UpdateFriend(news);
  }
}
BENCHMARK(NewsOfAFriend)->Unit(benchmark::kMicrosecond);

// From the answer to the first frame with all rows.
void RowsOfTheRanking(benchmark::State& state) {
  FriendsSeen game;
  auto& view = *game.App.Screens()->Shared.Templates.Create("ui/RankingView").Get<RankingView>();
  RankingRows rows;
  for (int32_t rank = 1; rank <= 101; rank++)
    rows.push_back({std::to_string(rank), "Player " + std::to_string(rank), rank, 5000 - rank});
  for (auto _ : state) {
    view.Setup("101", rows);
    game.Frame();
  }
}
BENCHMARK(RowsOfTheRanking)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Skelder
