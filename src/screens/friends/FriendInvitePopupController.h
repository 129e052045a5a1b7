#pragma once

#include "screens/Menus.h"
#include "screens/friends/InviteView.h"

namespace Skelder {

// Somebody wants to be the player's friend. Closed without an answer, the request comes again with the next
// list of friends.
class FriendInvitePopupController final : public SceneViewControllerImplementation<InviteView> {
public:
  FriendInvitePopupController(const ViewControllerFactory& screens, FriendRequest request);
  void Dismiss() override {}

protected:
  void Present() override {}
  void OnBackPressed() override { Exit(); }

private:
  void Accept();
  void Reject();
  void Exit();

  const SharedObjects& _shared;
  const FriendRequest _request;
};

}  // namespace Skelder
