#include "screens/winner/GameplayWinnerViewController.h"

#include <algorithm>

namespace Skelder {

void GameplayWinnerViewController::Setup(MatchType matchType, const MatchFinishedStruct& winner,
                                         RenderTextureRef winnerTexture,
                                         std::function<void()> continueClick) {
  _winnerTexture = std::move(winnerTexture);
  _view->SetupWinnerTexture(_winnerTexture.get());
  _view->SetupContinue(std::move(continueClick));

  _isTutorial = IsOnboardingMatch(matchType);
  const bool isGuard = winner.WinnerCharacterKey == "guard" || winner.WinnerCharacterKey == "guardfemale";
  const bool hasItems = _shared.Data.MetagameItems &&
                        std::ranges::any_of(winner.WinnerItems, [](const auto& key) { return !key.empty(); });
  _view->EquipView->SetHidden(_isTutorial || isGuard || !hasItems);
  if (_isTutorial) return _view->AskForName();
  _view->ShowMatch(!isGuard, hasItems);
  if (isGuard) return _view->Stats->SetupGuardWon();
  _view->Stats->Setup(winner, _shared.GameConfig->CharactersConfig, _shared.GameConfig->SkillsConfig);
  if (!hasItems) return;
  const MetagameClientFactory& clients = _shared.Clients;
  _view->EquipView->Setup(*clients.Caches.ItemCache, clients.Config->ItemConfig, *_shared.Data.MetagameItems);
  _view->EquipView->UpdateLoadout({.CharId = winner.WinnerCharacterKey, .ItemKeys = winner.WinnerItems},
                                  false, false);
}

void GameplayWinnerViewController::Present() {
  const double seconds = _view->StartAnim();
  if (_isTutorial) _view->Stats->FocusInputField(seconds);
}

void GameplayWinnerViewController::EnableContinueButton(bool enable) {
  _view->ContinueButton->SetInteractable(enable);
  if (enable && _isTutorial) _view->Stats->FocusInputField(0);  // the player can correct the name at once
}

}  // namespace Skelder
