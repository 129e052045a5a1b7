#pragma once

#include "engine/view/Camera.h"
#include "match/MatchTypes.h"
#include "screens/Menus.h"
#include "screens/winner/GameplayWinnerView.h"

namespace Skelder {

class GameplayWinnerViewController final : public ViewControllerImplementation<GameplayWinnerView>,
                                           public IGameplayWinnerViewController {
public:
  explicit GameplayWinnerViewController(const ViewControllerFactory& screens)
      : ViewControllerOf(screens.View<"ui/GameplayWinnerView">()), _shared(screens.Shared) {}

  // Keeps the texture that shows the winner.
  void Setup(MatchType matchType, const MatchFinishedStruct& winner, RenderTextureRef winnerTexture,
             std::function<void()> continueClick) override;
  const std::string& TutorialInputName() const override { return _view->Stats->InputName(); }
  void EnableContinueButton(bool enable) override;

protected:
  void Present() override;
  void Dismiss() override {}

private:
  const SharedObjects& _shared;
  RenderTextureRef _winnerTexture;
  bool _isTutorial = false;
};

}  // namespace Skelder
