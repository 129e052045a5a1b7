#include "screens/menu/StatusView.h"

namespace Skelder {

void StatusView::Bind(Elements& elements) {
  elements.Find("PlayerPanel", _playerPanel);
  elements.Find("PlayerName", _playerNameText);
  elements.Find("Trophies", _trophiesText);
  elements.Find("LevelBar", _levelBar);
  elements.Find("PrizeBalloon", _prizeBalloon);
  elements.Find("LeagueBadge", _leagueBadgeView);
  elements.Find("LeagueButton", _leagueButton);
  elements.Find("LeagueButton", _leaguePanel);
  elements.Find("SettingsButton", _settingsButton);
  elements.Find("GoldPanel", _goldPanelButton);
  elements.Find("GemsPanel", _gemsPanelButton);
  elements.Find("GoldText", _goldText);
  elements.Find("GemsText", _gemsText);
  elements.FindAll("WalletShadow", _walletShadows);
}

void StatusView::Setup(const Status& status) {
  _gemsText->Value = std::to_string(status.Gems);
  _goldText->Value = std::to_string(status.Gold);
  _playerNameText->Value = status.PlayerName;
  _trophiesText->Value = std::to_string(status.Trophies);
  _levelBar->SetValue(status.TrophiesPercentage, false);
  _leagueBadgeView->Setup(status.League, status.LeagueSprite);
  _prizeBalloon->SetActive(status.ShowPrizeBalloon);
}

void StatusView::ShrinkLeaguePanel() {
  constexpr float width = 190;
  _playerPanel->SetActive(false);
  auto& button = *_leagueButton->Get<RectTransform>();
  button.SetSize({width, button.Size().y});
}

void StatusView::FadeLeaguePanel(float alpha) {
  _leaguePanel->Alpha = alpha;
  _leaguePanel->TakesTouches = alpha > 0;
}

void StatusView::FadeWalletShadows(float alpha) {
  for (const auto& shadow : _walletShadows) {
    shadow->GetObject().SetActive(alpha > 0);
    shadow->Alpha = alpha;
  }
}

}  // namespace Skelder
