#pragma once

#include "engine/view/Camera.h"
#include "match/MatchTypes.h"
#include "screens/ViewControllerFactory.h"
#include "screens/winner/GameplayWinnerView.h"

namespace Skelder {

// Over the screen of a match that is decided: the winner, alive, and what the winner had. Of the first match
// ever, it asks the player for a name instead.
class GameplayWinnerViewController final : public ViewControllerImplementation<GameplayWinnerView> {
public:
  explicit GameplayWinnerViewController(const ViewControllerFactory& screens)
      : ViewControllerOf(screens.View("GameplayWinnerView")), _shared(screens.Shared) {}

  // The texture shows the winner; it is kept for as long as this is.
  void Setup(MatchType matchType, const MatchFinishedStruct& winner, RenderTextureRef winnerTexture,
             std::function<void()> continueClick);

  const std::string& TutorialInputName() const { return _view->Stats->InputName(); }
  void EnableContinueButton(bool enable) { _view->ContinueButton->SetInteractable(enable); }

protected:
  void Present() override;
  void Dismiss() override {}

private:
  const SharedObjects& _shared;
  RenderTextureRef _winnerTexture;
  bool _isTutorial = false;
};

inline constexpr ScreenName<GameplayWinnerViewController> GameplayWinner{"GameplayWinnerViewController"};

}  // namespace Skelder
