#include "core/DebugOptions.h"
#include "metagame/Routes.h"
#include "presentation/QualityManager.h"
#include "protocol/team.pb.h"
#include "screens/MenuTest.h"
#include "screens/Register.h"
#include "screens/friends/TeamInviteViewController.h"
#include "screens/menu/UnaskedPopups.h"

namespace Skelder {
namespace {

// Presses each button of the main menu, and so also visits screens that are added later.
TEST_F(MenuTest, MessagesOfTheBackendCloseNoScreenAndInvitationsWait) {
  Game.AddService<QualityManager>(Content, Models, Stored, Hardware(), Analytics);
  AddScreens(Screens);
  Account.Save("token", "me");
  Caches.ChestCache->MatchChests = {{0, "silver", 1, 0, true, &Clients->Config->ChestConfig, &Now}};
  const auto listening = ListenToFriends(Screens);
  const auto isAsked = [this] {
    return std::dynamic_pointer_cast<TeamInviteViewController>(Wireframe.TopViewController()) != nullptr;
  };
  std::set<std::string> visited;
  for (size_t button = 0;; button++) {
    Open(MainMenu);
    Run(0.5);
    const auto buttons = Game.FindAll<Button>();
    if (button == buttons.size()) break;
    const std::string pressed = buttons[button]->GetObject().Name;
    buttons[button]->Click();
    Run(0.1);
    if (!visited.insert(TypeName(typeid(*Wireframe.TopViewController()))).second) continue;

    const auto screen = Wireframe.CurrentViewController();
#define PUSH(name, route, message) Client.Push(route, "");
    SKELDER_PUSHES(PUSH)
#undef PUSH
    Run(0.5);
    EXPECT_EQ(Wireframe.CurrentViewController(), screen) << pressed;

    const char* invitation =
        R"(id: "t" members { id: "ada" status: NOT_READY } members { id: "me" status: INVITED })";
    Client.Push(std::string(Pushes::TeamUpdated.Name),
                FromText<protos::Team>(invitation).SerializeAsString());
    for (int steps = 0; steps < 5 && !isAsked(); steps++) {
      Wireframe.OnBackPressed();
      Run(0.7);
    }
    if (!isAsked()) Open(MainMenu);  // a search or a chest leads there by itself
    Run(0.1);
    EXPECT_TRUE(isAsked()) << pressed;
    Client.Push(std::string(Pushes::TeamInvalidated.Name), "");
  }
  EXPECT_GT(visited.size(), 9u);
}

TEST_F(MenuTest, TheTestersButtonShowsAnInvitationThatNobodyHasSent) {
  Game.AddService<QualityManager>(Content, Models, Stored, Hardware(), Analytics);
  AddScreens(Screens);
  const auto listening = ListenToFriends(Screens);
  Open(MainMenu);
  DebugOptions::Of(Game).ReceivedTeamInviteCallback();
  Screens.Shared.Team.OnReceiveTeamInviteCallback();  // the running game answers the button with this
  Run(0.1);
  EXPECT_TRUE(std::dynamic_pointer_cast<TeamInviteViewController>(Wireframe.TopViewController()));
}

}  // namespace
}  // namespace Skelder
