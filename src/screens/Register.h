#pragma once

namespace Skelder {

class ComponentRegistry;
class ViewControllerFactory;

// Registers everything in this folder.
void AddScreenComponents(ComponentRegistry& registry);
void AddScreens(ViewControllerFactory& screens);

// Each subfolder registers the components for its templates and the names of its screens, in its
// Register.cpp.
void AddLobbyComponents(ComponentRegistry& registry);
void AddLobbyScreens(ViewControllerFactory& screens);
void AddMenuComponents(ComponentRegistry& registry);
void AddMenuScreens(ViewControllerFactory& screens);
void AddMatchmakingComponents(ComponentRegistry& registry);
void AddMatchmakingScreens(ViewControllerFactory& screens);
void AddOptionsComponents(ComponentRegistry& registry);
void AddOptionsScreens(ViewControllerFactory& screens);
void AddCharacterComponents(ComponentRegistry& registry);
void AddCharacterScreens(ViewControllerFactory& screens);
void AddFriendsComponents(ComponentRegistry& registry);
void AddFriendsScreens(ViewControllerFactory& screens);
void AddRankingComponents(ComponentRegistry& registry);
void AddRankingScreens(ViewControllerFactory& screens);
void AddChestComponents(ComponentRegistry& registry);
void AddChestScreens(ViewControllerFactory& screens);
void AddRewardComponents(ComponentRegistry& registry);
void AddRewardScreens(ViewControllerFactory& screens);
void AddShopComponents(ComponentRegistry& registry);
void AddShopScreens(ViewControllerFactory& screens);
void AddRoadComponents(ComponentRegistry& registry);
void AddRoadScreens(ViewControllerFactory& screens);
void AddLeagueComponents(ComponentRegistry& registry);
void AddLeagueScreens(ViewControllerFactory& screens);
void AddWinnerComponents(ComponentRegistry& registry);
void AddWinnerScreens(ViewControllerFactory& screens);
void AddResultsComponents(ComponentRegistry& registry);
void AddResultsScreens(ViewControllerFactory& screens);

}  // namespace Skelder
