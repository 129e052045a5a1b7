#pragma once

#include "engine/sound/SoundEngine.h"
#include "screens/chests/ChestCellView.h"
#include "screens/lobby/EquippedLoadoutView.h"
#include "screens/menu/CharsPanel.h"
#include "screens/menu/MenuViewController.h"
#include "ui/Buttons.h"
#include "ui/Overlayer.h"

namespace Skelder {

class MainMenuView final : public MenuView {
public:
  Ref<PrimaryButton> BattleButton;  // "Play"; in a team, the button below
  Ref<PrimaryButton> ReadyButton, LeaveTeamButton;
  Ref<Button> RankingButton, LeaguesButton;
  Ref<Skelder::GameModeButton> GameModeButton;
  Ref<Skelder::CharsPanel> CharsPanel;
  Ref<Skelder::EquippedLoadoutView> EquippedLoadoutView;
  std::vector<Ref<ChestCellView>> ChestCells;  // one for each slot
  Ref<Skelder::Overlayer> Overlayer;

  struct CharInfo {
    const CharacterObject& Character;
    int32_t Trophies = 0, Level = 0;  // the level starts at 0
    bool PlaysVoice = false;          // the character greets the player
  };
  void SetCharInfo(const CharInfo& info);
  void ToogleToTeamBatle(bool isTeamBattle);
  // The player waits for its team, and can cancel that.
  void SetReady(bool ready);

protected:
  void Bind(Elements& elements) override;
  void OnDestroy() override;

private:
  Ref<Text> _charName, _charTrophies, _charLevel;
  PlayingId _charVOId = 0;
};

}  // namespace Skelder
