#pragma once

#include <vector>

#include "screens/ViewControllerFactory.h"

// Everything that appears on the menus by itself, through `Popups`.
namespace Skelder {

// Shows friend requests and invitations to a team, as long as the returned connections exist.
[[nodiscard]] std::vector<Connection> ListenToFriends(const ViewControllerFactory& screens);

// Asks for a name after some matches, if the player has none.
void AskForPlayerName(const ViewControllerFactory& screens);

// Opens bought chests one after another.
void ShowBoughtChests(const ViewControllerFactory& screens);

}  // namespace Skelder
