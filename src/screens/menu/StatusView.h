#pragma once

#include <string>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "screens/lobby/LeagueBadgeView.h"

namespace Skelder {

// "objects/ui/StatusView.json": the player's name, league, trophies, gold and gems, on top of each menu.
class StatusView final : public BoundComponent {
public:
  struct Status {
    int32_t Gems = 0, Gold = 0;
    std::string PlayerName;
    int32_t Trophies = 0;
    float TrophiesPercentage = 0;  // of the way to the next step of the trophy road, 0 to 1
    int32_t League = 0;
    std::string LeagueSprite;
    bool ShowPrizeBalloon = false;  // a reward of the trophy road waits
  };
  void Setup(const Status& status);

  Signal<>& OnLeague() const { return _leagueButton->OnClick; }
  Signal<>& OnSettings() const { return _settingsButton->OnClick; }
  Signal<>& OnGold() const { return _goldPanelButton->OnClick; }
  Signal<>& OnGems() const { return _gemsPanelButton->OnClick; }

  // For screens that need the room
  void SetLeaguePanelVisible(bool visible) { _leagueButton->GetObject().SetActive(visible); }
  // Leaves only the badge and, beside it, the balloon.
  void ShrinkLeaguePanel();
  void FadeWalletShadows(float alpha);
  // Where gold and gems fly to that the player has just got
  Text& GoldText() const { return *_goldText; }
  Text& GemsText() const { return *_gemsText; }

protected:
  void Bind(Elements& elements) override;

private:
  Ref<SceneObject> _playerPanel, _prizeBalloon;
  Ref<Text> _playerNameText, _trophiesText, _goldText, _gemsText;
  Ref<LeagueBadgeView> _leagueBadgeView;
  Ref<Button> _leagueButton, _settingsButton, _goldPanelButton, _gemsPanelButton;
  Ref<Slider> _levelBar;
  std::vector<Ref<AlphaGroup>> _walletShadows;
};

}  // namespace Skelder
