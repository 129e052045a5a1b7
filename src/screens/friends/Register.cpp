#include "screens/Register.h"

#include "screens/friends/EnterCodePopup.h"
#include "screens/friends/FriendInvitePopupController.h"
#include "screens/friends/FriendsViewController.h"
#include "screens/friends/TeamInviteViewController.h"

namespace Skelder {

void AddFriendsComponents(ComponentRegistry& registry) {
  registry.Add<InviteView>();
  registry.Add<EnterCodePopup>();
  registry.Add<FriendCellView>();
  registry.Add<FriendsView>();
}

void AddFriendsScreens(ViewControllerFactory& screens) {
  screens.Add<FriendsViewController>(Friends);
  screens.Add<FriendInvitePopupController>(FriendInvitePopup);
  screens.Add<TeamInviteViewController>(TeamInvite);
}

}  // namespace Skelder
