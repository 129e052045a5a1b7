// Links: client protocol
#include <benchmark/benchmark.h>
#include <chrono>

#include "../metagame/TestConfig.h"
#include "../support/FirstRun.h"
#include "NoView.h"
#include "client/AppDelegate.h"
#include "client/Client.h"
#include "protocol/data_offer_bundle.pb.h"
#include "screens/Menus.h"
#include "screens/characters/CharSelector.h"
#include "screens/chests/OpenChestViewController.h"
#include "screens/road/TrophyRoadVerticalPoolingScroll.h"
#include "services/GDPRHelper.h"

namespace Skelder {
namespace {

// A new player in the main menu.
struct MenuSeen {
  MenuSeen() {
    Game.GetWorld().Service<Vorn::GDPRHelper>().GrantConsent();  // some countries ask for it first
    while (!App.Screens()) Frame();
    SkipLesson(*App.Screens());  // half of all new players start with the lesson
    while (!Game.GetWorld().FindAll<LoadingView>().empty()) Frame();
  }
  void Frame() {
    Game.GetWorld().Frame(1. / 60);
    Game.GetWorld().Service<CanvasSystem>().Draw();
    Game.Stage().Render();
  }
  Client Game{{.FrameRate = 1000}, std::make_unique<NoView>()};
  AppDelegate App{Game, BackendAddress{}};
};

// A frame without the renderer.
void FrameOfTheMenu(benchmark::State& state) {
  MenuSeen menu;
  for (auto _ : state) menu.Frame();
  state.counters["objects"] = static_cast<double>(menu.Game.GetWorld().ObjectCount());
}
BENCHMARK(FrameOfTheMenu)->Unit(benchmark::kMicrosecond);

// From the button to the first frame of the menu.
void OpeningTheMenu(benchmark::State& state) {
  MenuSeen menu;
  for (auto _ : state) {
    menu.App.Screens()->Open(MainMenu);
    menu.Frame();
  }
}
BENCHMARK(OpeningTheMenu)->Unit(benchmark::kMillisecond);

// From a button in the main menu to the first frame of the screen.
void Opening(benchmark::State& state, MenuSeen& menu, const ScreenName<SceneViewController>& screen) {
  for (auto _ : state) {
    menu.App.Screens()->Open(screen);
    menu.Frame();
    state.PauseTiming();
    menu.App.Screens()->Open(MainMenu);
    menu.Frame();
    state.ResumeTiming();
  }
}

void OpeningTheCharacters(benchmark::State& state) {
  MenuSeen menu;
  Opening(state, menu, SelectionMenu);
}
BENCHMARK(OpeningTheCharacters)->Unit(benchmark::kMillisecond);

// The trophy road of a player who can claim a giraffe. The first run has no trophy road, so this uses another
// configuration.
struct RoadSeen : MenuSeen {
  RoadSeen() {
    const MetagameClientFactory& clients = App.Screens()->Shared.Clients;
    clients.Config->UpdateConfig(PackagedConfig("development"));
    MetagamePlayerCache& player = *clients.Caches.PlayerCache;
    player.Trophies = player.MaxTrophies = 420;
    player.TrophyRoadClaimed = 370;
  }
  void Open() {
    App.Screens()->Open(TrophyRoad);
    Frame();
  }
};

void OpeningTheTrophyRoad(benchmark::State& state) {
  RoadSeen road;
  Opening(state, road, TrophyRoad);
}
BENCHMARK(OpeningTheTrophyRoad)->Iterations(1)->Unit(benchmark::kMillisecond);  // loads the models first
BENCHMARK(OpeningTheTrophyRoad)->Iterations(30)->Unit(benchmark::kMillisecond);

// A frame without the renderer while the road scrolls as fast as possible.
void FrameOfTheFlungRoad(benchmark::State& state) {
  RoadSeen road;
  road.Open();
  for (int i = 0; i < 120; i++) road.Frame();  // the road has scrolled to the player
  auto& scroll = *road.Game.GetWorld().FindFirst<TrophyRoadVerticalPoolingScroll>()->Get<ScrollView>();
  float velocity = 10'000;
  double longest = 0;
  for (auto _ : state) {
    const float position = scroll.NormalizedPosition().y;
    if (position >= 1) velocity = 10'000;
    if (position <= 0) velocity = -10'000;
    scroll.Velocity.y = velocity;
    const auto before = std::chrono::steady_clock::now();
    road.Frame();
    longest = std::max(
        longest,
        std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - before).count());
  }
  state.counters["longest_ms"] = longest;
}
BENCHMARK(FrameOfTheFlungRoad)->Iterations(2000)->Unit(benchmark::kMicrosecond);

// The shop with everything that it can sell, and with a new animal in its banner.
struct ShopSeen : MenuSeen {
  ShopSeen() {
    const MetagameClientFactory& clients = App.Screens()->Shared.Clients;
    clients.Config->UpdateConfig(PackagedConfig("development"));
    std::string offers = R"(expiration: 4000000000 offers { section: "primary" value: 3 product { id: "first"
        key: "offer_new_animal" rewards { type: "panda" amount: 1 } buyInfo { type: "hard" price: 250 } } })";
    for (int slot = 0; slot < clients.Config->StoreConfig.GetMaxDailyOfferSlots(); slot++)
      offers += "offers { product { id: \"" + std::to_string(slot) +
                R"(" rewards { type: "cat" amount: 5 } buyInfo { type: "soft" price: 100 } } })";
    clients.Caches.ShopCache->UpdateCache(FromText<protos::DataOfferBundle>(offers));
  }
};

void OpeningTheShop(benchmark::State& state) {
  ShopSeen menu;
  Opening(state, menu, Shop);
}
BENCHMARK(OpeningTheShop)->Iterations(1)->Unit(benchmark::kMillisecond);  // the animal's model is read
BENCHMARK(OpeningTheShop)->Unit(benchmark::kMillisecond);

void FrameOfTheShop(benchmark::State& state) {
  ShopSeen menu;
  menu.App.Screens()->Open(Shop);
  for (auto _ : state) menu.Frame();
  state.counters["objects"] = static_cast<double>(menu.Game.GetWorld().ObjectCount());
}
BENCHMARK(FrameOfTheShop)->Unit(benchmark::kMicrosecond);

// A finger turns the ring, so that one character after another comes to the middle.
void FrameOfTheTurningRing(benchmark::State& state) {
  MenuSeen menu;
  menu.App.Screens()->Open(SelectionMenu);
  menu.Frame();
  auto& ring = *menu.Game.GetWorld().FindFirst<CharSelector>();
  ring.OnBeginDrag({});
  for (auto _ : state) {
    ring.OnDrag({.Delta = {60, 0}});
    menu.Frame();
  }
}
BENCHMARK(FrameOfTheTurningRing)->Unit(benchmark::kMicrosecond);

// The chest with the most rewards after all of its coins were opened: ten animals and fourteen items.
void FrameOfOpenCoins(benchmark::State& state) {
  MenuSeen menu;
  const SharedObjects& shared = menu.App.Screens()->Shared;
  Rewards rewards;
  for (const CharacterObject* character : shared.GameConfig->CharactersConfig.CharacterObjects())
    if (rewards.size() < 10) rewards.push_back({RewardCategory::Character, character->Key, 3, ""});
  for (const std::string& item : shared.Clients.Config->ItemConfig.Keys())
    if (rewards.size() < 24) rewards.push_back({RewardCategory::Item, item, 3, ""});
  shared.Clients.GiveRewards(rewards);
  menu.App.Screens()->Open(ShowLoot, {.Earned = {rewards, {}, {}}, .Then = {}});
  constexpr int untilOpen = 20 * 60;
  for (int i = 0; i < untilOpen; i++) menu.Frame();
  for (auto _ : state) menu.Frame();
  state.counters["animals"] = static_cast<double>(menu.Game.GetWorld().FindAll<CharacterStage>().size());
}
BENCHMARK(FrameOfOpenCoins)->Unit(benchmark::kMicrosecond)->Iterations(300);

}  // namespace
}  // namespace Skelder
