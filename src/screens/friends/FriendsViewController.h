#pragma once

#include "screens/friends/FriendsView.h"
#include "screens/lobby/AccountLoginManager.h"

namespace Skelder {

// The list of friends. A tap invites a friend who is online to the team.
class FriendsViewController final : public MenuViewController<FriendsView> {
public:
  explicit FriendsViewController(const ViewControllerFactory& screens);

protected:
  void Present() override;
  void Dismiss() override;
  void SetupView() override;
  // Closes the popup for a code if one is open, and otherwise the screen.
  void OnBackPressed() override;

private:
  void OnFriendsCacheChanged();
  void UpdateCells();
  void OnCellClick(size_t row);

  // Until the backend has answered, the buttons that change the team are off.
  void SetTeamChanging(bool isChanging);
  void ShowTeam();
  CodeCallback WhenTeamStays(std::string message);

  void FacebookLogin();
  void InviteFriendPopup();
  void UseCode();
  void JoinTeam(const std::string& code);

  std::vector<FriendCellModel> _friendCellModels;
  std::optional<size_t> _friendsShown;  // empty until the list is loaded
  bool _isTeamChanging = false;
  CellCollectionController _cellController;
  AccountLoginManager _accountLoginManager;
  std::vector<Connection> _connections;
  Lifetime _lifetime;  // answers can arrive when the player has left the screen
};

}  // namespace Skelder
