#pragma once

#include <vector>

#include "screens/ViewControllerFactory.h"

// Everything that appears on the menus unasked, in `Popups`.
namespace Skelder {

// Friend requests and invitations to a team, whenever they come: for as long as the connections are kept.
[[nodiscard]] std::vector<Connection> ListenToFriends(const ViewControllerFactory& screens);

// After some matches, for as long as the player has none.
void AskForPlayerName(const ViewControllerFactory& screens);

// Chests that were bought are opened one after another.
void ShowBoughtChests(const ViewControllerFactory& screens);

}  // namespace Skelder
