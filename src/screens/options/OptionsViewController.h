#pragma once

#include "screens/ViewControllerFactory.h"
#include "screens/lobby/AccountLoginManager.h"
#include "screens/options/OptionsView.h"

namespace Skelder {

// Sound, graphics, region, name and linked accounts. Each choice is stored at once.
class OptionsViewController final : public SceneViewControllerImplementation<OptionsView> {
public:
  explicit OptionsViewController(const ViewControllerFactory& screens);

protected:
  void Present() override;
  void Dismiss() override { _playerCacheChanged = {}; }
  void OnBackPressed() override { _view->CloseButton->Click(); }

private:
  void SetupView();
  void OfferRegions();
  void SetupProviderButtons();
  void SetupProviderButton(ProviderButton& button, MetagameSyncProviderType type);
  void ProviderButtonAction(bool logged, MetagameSyncProviderType type);
  void OnLoginActionCompleted();
  void SupportAction();
  void ChangePlayerName();

  const ViewControllerFactory& _screens;
  const SharedObjects& _shared;
  World& _world;
  AccountLoginManager _accountLoginManager;
  bool _isLoggingIn = false;  // ignores other taps that could open a popup
  Connection _playerCacheChanged;
  Lifetime _lifetime;
};

}  // namespace Skelder
