#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Skelder {

class MainPlayerHolder;
class PlayerController;
class SceneObject;

// What the components that show a match need to know about the player for whom it is shown. Exists as long as
// the match.
struct MatchOnScreen {
  MainPlayerHolder& MainPlayer;  // the client's own player, or the one that it watches
  int32_t OwnLevel = 1;          // the level of the character with which this client plays
};

// True for players in the main player's team, and for the main player itself.
bool IsTeammate(const MainPlayerHolder& mainPlayer, const PlayerController& player);

// Adds pictures and sounds to an object of the match. The name of its template decides which ones, by the
// table in MatchPresentation.cpp. Objects that aren't in the table stay invisible.
void ShowObject(const std::string& templateName, SceneObject& object, const MatchOnScreen& screen);

}  // namespace Skelder
