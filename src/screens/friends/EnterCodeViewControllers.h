#pragma once

#include "screens/ViewControllerFactory.h"
#include "screens/friends/EnterCodePopup.h"

namespace Skelder {

// The base of both: attached to the friends screen, so that unasked popups still appear over them.
class EnterCodeViewController : public SceneViewControllerImplementation<EnterCodePopup> {
public:
  void Dismiss() override {}

protected:
  EnterCodeViewController(const ViewControllerFactory& screens, const char* view);
  void Present() override {}
  void Exit();

  const SharedObjects& _shared;
  Lifetime _lifetime;  // an answer may come after the popup has gone
};

// Shows the player's friend code, and sends a request to the friend whose code is typed.
class EnterFriendCodeViewController final : public EnterCodeViewController {
public:
  explicit EnterFriendCodeViewController(const ViewControllerFactory& screens);

private:
  void InviteFriend(const std::string& code);
};

// Shows the code of the player's team, which is created for it, and hands on the code of another one.
// `joined` hears when a friend has used the shown code.
class EnterTeamCodeViewController final : public EnterCodeViewController {
public:
  EnterTeamCodeViewController(const ViewControllerFactory& screens,
                              std::function<void(const std::string& code)> join,
                              std::function<void()> joined);
  void Dismiss() override { _teamUpdates.Disconnect(); }

private:
  bool HasTeamMate() const;

  bool _hadTeamMate;
  Connection _teamUpdates;
};

}  // namespace Skelder
