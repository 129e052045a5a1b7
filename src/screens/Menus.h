#pragma once

#include "screens/ViewControllerFactory.h"

namespace protos {
class FindMatchAnswer;
}

namespace Skelder {

// Where other screens lead to.
inline constexpr ScreenName<SceneViewController> MainMenu{"MainMenuViewController"},
    SelectionMenu{"SelectionMenuViewController"};
// Looks for a match of the mode that the player prefers.
inline constexpr ScreenName<SceneViewController> Matchmaking{"MatchmakingViewController"};
// Enters the match that the backend has found for the player's team.
inline constexpr ScreenName<SceneViewController, protos::FindMatchAnswer> TeamMatch{"TeamMatch"};

}  // namespace Skelder
