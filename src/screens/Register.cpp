#include "screens/Register.h"

namespace Skelder {

void AddScreenComponents(ComponentRegistry& registry) {
  AddLobbyComponents(registry);
  AddMenuComponents(registry);
  AddMatchmakingComponents(registry);
  AddOptionsComponents(registry);
  AddCharacterComponents(registry);
  AddFriendsComponents(registry);
  AddRankingComponents(registry);
  AddChestComponents(registry);
  AddRewardComponents(registry);
  AddShopComponents(registry);
  AddRoadComponents(registry);
  AddLeagueComponents(registry);
  AddWinnerComponents(registry);
  AddResultsComponents(registry);
}

void AddScreens(ViewControllerFactory& screens) {
  AddLobbyScreens(screens);
  AddMenuScreens(screens);
  AddMatchmakingScreens(screens);
  AddOptionsScreens(screens);
  AddCharacterScreens(screens);
  AddFriendsScreens(screens);
  AddRankingScreens(screens);
  AddChestScreens(screens);
  AddRewardScreens(screens);
  AddShopScreens(screens);
  AddRoadScreens(screens);
  AddLeagueScreens(screens);
  AddWinnerScreens(screens);
  AddResultsScreens(screens);
}

}  // namespace Skelder
