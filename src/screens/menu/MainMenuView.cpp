#include "screens/menu/MainMenuView.h"

#include "core/CharactersConfigObject.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void MainMenuView::Bind(Elements& elements) {
  MenuView::Bind(elements);
  elements.Find("CharName", _charName);
  elements.Find("CharTrophies", _charTrophies);
  elements.Find("CharLevel", _charLevel);
  elements.Find("BattleButton", BattleButton);
  elements.Find("ReadyButton", ReadyButton);
  elements.Find("LeaveTeamButton", LeaveTeamButton);
  elements.Find("RankingButton", RankingButton);
  elements.Find("LeaguesButton", LeaguesButton);
  elements.Find("GameModeButton", GameModeButton);
  elements.Find("CharsPanel", CharsPanel);
  elements.Find("EquippedLoadout", EquippedLoadoutView);
  elements.FindAll("ChestCell", ChestCells);
  elements.Find("Overlayer", Overlayer);
}

void MainMenuView::SetCharInfo(const CharInfo& info) {
  CharsPanel->SetPlayerChar(info.Character, info.PlaysVoice);
  _charName->Value = Localized(GetWorld(), info.Character.Name);
  _charTrophies->Value = std::to_string(info.Trophies);
  _charLevel->Value = Localized(GetWorld(), "char_level", {std::to_string(info.Level + 1)});
  if (info.PlaysVoice)
    _charVOId =
        SoundEvents::Play(info.Character.GetSoundEvent(SoundType::CharacterVOCharConfirm), GetObject());
}

void MainMenuView::OnDestroy() {
  SoundsManager::Stop(GetWorld(), _charVOId);
}

void MainMenuView::ToogleToTeamBatle(bool isTeamBattle) {
  BattleButton->GetObject().SetActive(!isTeamBattle);
  ReadyButton->GetObject().SetActive(isTeamBattle);
  LeaveTeamButton->GetObject().SetActive(isTeamBattle);
}

void MainMenuView::SetReady(bool ready) {
  ReadyButton->SetType(ready ? PrimaryButtonType::DisabledBlue : PrimaryButtonType::Yellow);
  ReadyButton->SetText(ready ? "cancel" : "main_menu_ready");
}

}  // namespace Skelder
