#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Skelder {

class MainPlayerHolder;
class PlayerController;
class SceneObject;

// For whom a match is drawn. Handed to all that shows it, and alive as long as the match.
struct MatchOnScreen {
  MainPlayerHolder& MainPlayer;  // the own player, or the one that is watched
  int32_t OwnLevel = 1;          // of the character that this device plays
};

// True for a player in the team of the one for whom the match is drawn, and for that one too.
bool IsTeammate(const MainPlayerHolder& mainPlayer, const PlayerController& player);

// Lets an object of the match be seen and heard, by the name of its template. What shows each kind stands in
// the table of MatchPresentation.cpp; an object of any other kind stays invisible.
void ShowObject(const std::string& templateName, SceneObject& object, const MatchOnScreen& screen);

}  // namespace Skelder
