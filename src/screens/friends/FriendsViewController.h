#pragma once

#include "screens/friends/FriendsView.h"
#include "screens/lobby/AccountLoginManager.h"

namespace Skelder {

// The player's friends: who is online can be invited to the team with one tap.
class FriendsViewController final : public MenuViewController<FriendsView> {
public:
  explicit FriendsViewController(const ViewControllerFactory& screens);

protected:
  void Present() override;
  void Dismiss() override;
  void SetupView() override;
  // Closes the code popups, or else the screen.
  void OnBackPressed() override;

private:
  void OnFriendsCacheChanged();
  void UpdateCells();
  void OnCellClick(size_t row);

  void FacebookLogin();
  void InviteFriendPopup();
  void UseCode();
  void JoinTeam(const std::string& code);

  std::vector<FriendCellModel> _friendCellModels;
  std::optional<size_t> _friendsShown;  // none until the list is loaded
  CellCollectionController _cellController;
  AccountLoginManager _accountLoginManager;
  std::vector<Connection> _connections;
  Lifetime _lifetime;  // answers may come after the player has left
};

}  // namespace Skelder
