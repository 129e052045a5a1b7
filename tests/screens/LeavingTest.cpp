#include "protocol/get_relationships_response.pb.h"
#include "screens/MenuTest.h"
#include "screens/Register.h"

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
         Element<PrimaryButton>("InviteFriendButton").OnButtonClicked();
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

}  // namespace
}  // namespace Skelder
