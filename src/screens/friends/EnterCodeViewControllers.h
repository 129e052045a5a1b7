#pragma once

#include "screens/ViewControllerFactory.h"
#include "screens/friends/EnterCodePopup.h"

namespace Skelder {

// The base class of both popups. They are attached to the friends' screen and not presented, so that other
// popups can still appear above them.
class EnterCodeViewController : public SceneViewControllerImplementation<EnterCodePopup> {
public:
  void Dismiss() override {}

protected:
  template <ConstantText Name>
  EnterCodeViewController(const ViewControllerFactory& screens, ViewTemplate<Name> view)
      : ViewControllerOf(view), _shared(screens.Shared) {
    _view->CloseAction.ConnectForever([this] { DismissAndDestroy(); });
  }
  void Present() override {}
  // Shows the player's own code, or `error`. `ask` sends the request.
  void LoadCode(const std::function<void(const CodeCallback& failure)>& ask, const char* error,
                bool isRepeated = false);

  const SharedObjects& _shared;
  Lifetime _lifetime;  // the answer can arrive when the popup is already closed
};

// Shows the player's friend code, and sends a friend request to the player whose code is entered.
class EnterFriendCodeViewController final : public EnterCodeViewController {
public:
  explicit EnterFriendCodeViewController(const ViewControllerFactory& screens);

private:
  void InviteFriend(const std::string& code);
};

// Creates a team, shows its code, and joins another team whose code is entered. `joined` is called when a
// friend has used the visible code.
class EnterTeamCodeViewController final : public EnterCodeViewController {
public:
  EnterTeamCodeViewController(const ViewControllerFactory& screens,
                              std::function<void(const std::string& code)> join,
                              std::function<void()> joined);
  void Dismiss() override { _teamUpdates.Disconnect(); }

private:
  bool _hadTeamMate;
  Connection _teamUpdates;
};

}  // namespace Skelder
