#include "match/MatchRefereeObserver.h"
#include "match/MatchTypes.h"
#include "protocol/find_match_answer.pb.h"
#include "protocol/get_relationships_response.pb.h"
#include "screens/MenuTest.h"
#include "screens/Register.h"
#include "screens/menu/MainMenuView.h"

namespace Skelder {
namespace {

TEST_F(MenuTest, AScreenThatIsLeftLeavesNothingBehind) {
  AddFriendsScreens(Screens);
  AddRankingScreens(Screens);
  AddLeagueScreens(Screens);
  AddRoadScreens(Screens);
  Profile->Trophies = Profile->MaxTrophies = 420;
  Profile->TrophyRoadClaimed = 370;
  const auto openFriends = [&](const char* list) {
    Caches.FriendsCache->UpdateCache(FromText<protos::GetRelationshipsResponse>(list));
    Open(Friends);
  };
  struct {
    const char* Name;
    std::function<void()> Open;
  } const screens[] = {
      {"friends", [&] { openFriends("friends { id: 'ada' score: 400 }"); }},
      {"code",
       [&] {
         openFriends("friends { id: 'ada' score: 400 }");
         Element<Button>("InviteFriendButton").Click();
       }},
      {"no friends", [&] { openFriends(""); }},
      {"ranking", [&] { Open(Ranking, "cat"); }},
      {"leagues", [&] { Open(Leagues); }},
      {"trophy road", [&] { Open(TrophyRoad); }},
  };
  for (const auto& screen : screens) {
    const auto visit = [&] {
      screen.Open();
      Run(0.2);
      Open(MainMenu);
      Run(0.2);
      return std::tuple(Game.ObjectCount(), Backend.Textures, Picture.Textures, Picture.Targets);
    };
    visit();  // fonts, pictures and models are kept
    const auto once = visit();
    for (int i = 0; i < 50; i++) visit();
    EXPECT_EQ(visit(), once) << screen.Name;
  }
}

TEST_F(MenuTest, AReadyPlayerIsToldOnEachScreenThatNoMatchWasFound) {
  AddScreens(Screens);
  const auto search = [this] {
    Client.Push(std::string(Pushes::TeamMatchFound.Name),
                FromText<protos::FindMatchAnswer>("code: 'QZR-404'").SerializeAsString());
    const size_t messages = Game.FindAll<ShortMessageView>().size();
    Run(5);
    return messages;
  };
  for (const auto& screen : {MainMenu, SelectionMenu, Friends, Shop, Leagues, TrophyRoad}) {
    Open(screen);
    EXPECT_EQ(search(), 1u) << screen.Name;
    if (Game.FindFirst<MainMenuView>()) continue;
    Wireframe.OnBackPressed();
    Frame();
    EXPECT_TRUE(Game.FindFirst<MainMenuView>()) << "Escape doesn't lead back from " << screen.Name;
  }
  Open(GameplayResults, MatchType::MultiplayerTeam, {});
  EXPECT_EQ(search(), 1u);
  Open(OpenChest, {.Chest = {0, "silver", 1, 0, true, &Clients->Config->ChestConfig, &Now}});
  EXPECT_EQ(search(), 1u);
}

}  // namespace
}  // namespace Skelder
