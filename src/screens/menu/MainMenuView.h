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
  Ref<PrimaryButton> BattleButton;  // "Play", or in a team the one below
  Ref<PrimaryButton> ReadyButton, LeaveTeamButton;
  Ref<Button> RankingButton, LeaguesButton;
  Ref<Skelder::GameModeButton> GameModeButton;
  Ref<Skelder::CharsPanel> CharsPanel;
  Ref<Skelder::EquippedLoadoutView> EquippedLoadoutView;
  std::vector<Ref<ChestCellView>> ChestCells;  // by slot
  Ref<Skelder::Overlayer> Overlayer;

  struct CharInfo {
    const CharacterObject& Character;
    int32_t Trophies = 0, Level = 0;  // the level from 0
    bool PlaysVoice = false;          // greets the player
  };
  void SetCharInfo(const CharInfo& info);
  void ToogleToTeamBatle(bool isTeamBattle);
  // The player waits for the team, and can take that back.
  void SetReady(bool ready);

protected:
  void Bind(Elements& elements) override;
  void OnDestroy() override;

private:
  Ref<Text> _charName, _charTrophies, _charLevel;
  PlayingId _charVOId = 0;
};

}  // namespace Skelder
