#pragma once

#include "core/GameConfig.h"
#include "engine/view/RecordingView.h"
#include "engine/view/Stage.h"
#include "metagame/TestMetagame.h"
#include "screens/Matches.h"
#include "screens/Menus.h"
#include "screens/Popups.h"
#include "services/LocalizationManager.h"
#include "ui/Screens.h"

namespace Skelder {

// One screen of the menus with its controller, and nothing of the game around it: no connection, no match.
// The player owns a cat; a test changes the Caches, and answers what the screen has asked for with
// Client.Answer.
//
//   struct RankingTest : MenuTest {
//     RankingTest() { Screens.Add<RankingViewController>(Ranking); }
//   };
//   TEST_F(RankingTest, TheCloseButtonLeadsBack) {
//     Open(Ranking, "cat");
//     Tap(Element("CloseButton"));
//     EXPECT_THAT(Opened, ElementsAre("MainMenuViewController"));
//   }
struct MenuTest : ScreenTest, TestMetagame {
  MenuTest();
  ~MenuTest() override;

  // Makes a screen and shows it: a full screen in place of the current one, a popup over it.
  template <class Made, class... Args>
  std::shared_ptr<Made> Open(ScreenName<Made, Args...> name, std::type_identity_t<Args>... args) {
    std::shared_ptr<Made> made = Screens.Create(name, std::move(args)...);
    Present(made);
    return made;
  }
  // A part of the topmost screen or popup, by the name that its template gives it
  template <class T = SceneObject>
  T& Element(std::string_view name) const {
    Elements elements(Wireframe.TopViewController()->View()->GetObject());
    Ref<T> found;
    elements.Find(name, found);
    elements.Finish("the test");
    return *found;
  }

  // The names of the other screens that this one has opened. Empty ones stand in for all of Menus.h that the
  // test doesn't add itself.
  std::vector<std::string> Opened;

  struct TestApp final : IAppDelegate {
    int Restarts = 0, Exits = 0;
    void RestartGame() override { Restarts++; }
    void ExitGame() override { Exits++; }
    void SetFrameRate(int framesPerSecond) override { FrameRate = framesPerSecond; }
    void OpenPage(const std::string& address) override { Page = address; }
    int FrameRate = 0;
    std::string Page;
  } App;

  RecordingView Picture;  // of the characters that live in a screen
  Stage& Models = Game.AddService<Stage>(Game, Picture, Content);
  AssetBundleWrapper Bundle{Raw.Below};
  IAnalytics Analytics;
  BasicViewControllerFactory BasicScreens{Templates};
  SceneWireframe Wireframe{Game, BasicScreens, Analytics};
  TeamServerApi TeamApi{Game, Client, Queue};
  TeamController Team{Profile, TeamApi};
  std::shared_ptr<GameConfig> Config = std::make_shared<GameConfig>(Bundle);
  Popups Unasked{Game, Wireframe};
  Matches Begun{Wireframe, Templates, *Clients, Config};
  ViewControllerFactory Screens;

private:
  void Present(const std::shared_ptr<IViewController>& made);
  template <class... Args>
  void StandInFor(ScreenName<SceneViewController, Args...> name);
};

}  // namespace Skelder
