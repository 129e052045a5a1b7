#pragma once

#include <string>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "screens/lobby/LeagueBadgeView.h"

namespace Skelder {

// "objects/ui/StatusView.json": shows the player's name, league, trophies, gold and gems at the top of each
// menu.
class StatusView final : public BoundComponent {
public:
  struct Status {
    int32_t Gems = 0, Gold = 0;
    std::string PlayerName;
    int32_t Trophies = 0;
    float TrophiesPercentage = 0;  // how near the next step of the trophy road is, from 0 to 1
    int32_t League = 0;
    std::string LeagueSprite;
    bool ShowPrizeBalloon = false;  // the trophy road has a reward for the player
  };
  void Setup(const Status& status);

  Signal<>& OnLeague() const { return _leagueButton->OnClick; }
  Signal<>& OnSettings() const { return _settingsButton->OnClick; }
  Signal<>& OnGold() const { return _goldPanelButton->OnClick; }
  Signal<>& OnGems() const { return _gemsPanelButton->OnClick; }

  // For screens that need more room.
  void SetLeaguePanelVisible(bool visible) { _leagueButton->GetObject().SetActive(visible); }
  // Only leaves the badge, with the balloon beside it.
  void ShrinkLeaguePanel();
  void FadeLeaguePanel(float alpha);
  void FadeWalletShadows(float alpha);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<SceneObject> _playerPanel, _prizeBalloon;
  Ref<Text> _playerNameText, _trophiesText, _goldText, _gemsText;
  Ref<LeagueBadgeView> _leagueBadgeView;
  Ref<Button> _leagueButton, _settingsButton, _goldPanelButton, _gemsPanelButton;
  Ref<AlphaGroup> _leaguePanel;
  Ref<Slider> _levelBar;
  std::vector<Ref<AlphaGroup>> _walletShadows;
};

}  // namespace Skelder
