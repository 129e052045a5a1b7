#include "screens/MenuTest.h"

#include "engine/view/Register.h"
#include "hud/Register.h"
#include "match/MatchComponents.h"
#include "presentation/Register.h"
#include "protocol/data_inventory.pb.h"
#include "protocol/find_match_answer.pb.h"
#include "screens/Register.h"
#include "services/AppDateTime.h"

namespace Skelder {

namespace {

class EmptyScreen final : public SceneViewController {
public:
  void PresentImplementation() override {}
  void DismissImplementation() override {}
  void OnBackPressedImplementation() override {}
  void Dismiss() override {}
  void Destroy() override {}
  Skelder::View* View() const override { return nullptr; }

protected:
  void Present() override {}
};

}  // namespace

MenuTest::MenuTest()
    : TestMetagame(ScreenTest::Game),
      Screens({.App = App,
               .Wireframe = Wireframe,
               .BasicScreens = BasicScreens,
               .Templates = Templates,
               .Clients = *Clients,
               .GameConfig = Config,
               .Data = MetagameDataCollection(Bundle),
               .Team = Team,
               .Analytics = Analytics,
               .Popups = Unasked,
               .Matches = Begun}) {
  AddViewComponents(Registry);
  AddHudComponents(Registry);
  AddScreenComponents(Registry);
  RegisterMatchComponents(Registry);
  AddPresentationComponents(Registry);

  Scene& root = Game.CreateScene("GameScene");
  Game.SetActiveScene(root);
  Framework::Of(Game).RootScene = &root;

  auto& texts = Game.AddService<LocalizationManager>(Game, Content, Stored);
  texts.Initialize(LocalizationManager::EnglishLangId);
  texts.StartLoadLanguageStrings({});
  // The app's clock uses the device's time, because no time server is set.
  Game.AddService<DeviceInfoRetriever>();
  Game.AddService<HttpClient>(Game.Dispatcher);
  Game.AddService<TimeServers>(TimeServers{.Ntp = NtpClock::Setup(), .HttpUrl = ""});

  Profile->TutorialStep = MetagameTutorialStepType::Complete;
  Caches.InventoryCache->UpdateCache(FromText<protos::DataInventory>(
      R"(selectedCharId: "cat" characters { id: "cat" level: 2 amount: 7 })"));

  StandInFor(MainMenu);
  StandInFor(SelectionMenu);
  StandInFor(Friends);
  StandInFor(Shop);
  StandInFor(Leagues);
  StandInFor(TrophyRoad);
  StandInFor(Matchmaking);
  StandInFor(TeamMatch);
  StandInFor(Gameplay);
  StandInFor(OnboardingSelectCharacter);
  StandInFor(Onboarding);
  StandInFor(Options);
  StandInFor(NameRequest);
  StandInFor(SelectGameMode);
  StandInFor(Ranking);
  StandInFor(FriendInvitePopup);
  StandInFor(OpenChest);
  StandInFor(ShowRewards);
}

MenuTest::~MenuTest() {
  Wireframe.Destroy();  // must come before the objects that screens share
}

template <class... Args>
void MenuTest::StandInFor(ScreenName<SceneViewController, Args...> name) {
  Screens.Add(name, [this, name](const Args&...) {
    Opened.push_back(name.Name);
    return std::make_shared<EmptyScreen>();
  });
}

void MenuTest::Present(const std::shared_ptr<IViewController>& made) {
  if (auto screen = std::dynamic_pointer_cast<SceneViewController>(made)) {
    Wireframe.PresentViewController(screen);
  } else {
    Wireframe.TopViewController()->PresentViewController(made);
  }
  Frame();
}

}  // namespace Skelder
