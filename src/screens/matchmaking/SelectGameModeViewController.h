#pragma once

#include "screens/ViewControllerFactory.h"
#include "screens/matchmaking/SelectGameModeView.h"

namespace Skelder {

// Lets the player choose the mode of the next match, and passes it to the code that has opened it.
class SelectGameModeViewController final : public SceneViewControllerImplementation<SelectGameModeView> {
public:
  SelectGameModeViewController(const ViewControllerFactory& screens,
                               std::function<void(GameMode)> chooseGameMode)
      : ViewControllerOf(screens.View<"ui/SelectGameModeView">()),
        _chooseGameMode(std::move(chooseGameMode)) {}

protected:
  void Present() override {
    _view->SetupView([this](GameMode mode) { OnSelectGameMode(mode); }, [this] { DismissAndDestroy(); });
  }
  void Dismiss() override {}
  void OnBackPressed() override { _view->XButton->Click(); }

private:
  void OnSelectGameMode(GameMode mode) {
    DismissAndDestroy([this, mode] { _chooseGameMode(mode); });
  }

  const std::function<void(GameMode)> _chooseGameMode;
};

}  // namespace Skelder
