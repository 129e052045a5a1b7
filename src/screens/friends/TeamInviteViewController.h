#pragma once

#include "screens/Menus.h"
#include "screens/friends/InviteView.h"

namespace Skelder {

// A friend invites the player to a team. Ends by itself when the invitation does.
class TeamInviteViewController final : public ViewControllerImplementation<InviteView> {
public:
  TeamInviteViewController(const ViewControllerFactory& screens, std::function<void()> onAccepted);
  void Dismiss() override { _teamUpdates.Disconnect(); }

protected:
  void Present() override;

private:
  void OnUpdateTeam();
  void OnAcceptButtonClicked();
  void OnRejectButtonClicked();
  void Exit(bool accepted);

  TeamController& _team;
  const std::function<void()> _onAccepted;
  bool _isEnabledButtons = true;  // until the first tap
  Connection _teamUpdates;
  Lifetime _lifetime;
};

}  // namespace Skelder
