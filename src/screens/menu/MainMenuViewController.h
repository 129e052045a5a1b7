#pragma once

#include "screens/menu/MainMenuView.h"

namespace Skelder {

// The main menu, between matches. Shows the selected animal, the team and the chests, and starts matches.
class MainMenuViewController final : public MenuViewController<MainMenuView> {
public:
  explicit MainMenuViewController(const ViewControllerFactory& screens)
      : ViewControllerOf(screens.View<"ui/MainMenuView">(), screens, MainMenu) {}

protected:
  void Present() override;
  void Dismiss() override;
  void OnBackPressed() override;
  void SetupView() override;

private:
  void ShowCharacter();
  void ShowLoadout();

  // Chests
  void SetupMatchChests();
  void OnMatchChestClicked(ChestCellView& cell, const MetagameChest& chest);

  // The team
  void UpdateTeamView();
  void OnImReady();
  void LeaveTeam();

  // The game mode
  void ShowGameMode(std::optional<GameMode> mode);
  void OpenGameModeScreen();
  void GameModeButtonClicked(GameMode mode);

  // Leads a new player to the matches against bots, its first chest and its first upgrade.
  void CheckTutorial();
  Routine LeadOnAfterPopup();
  void Highlight(SceneObject& control, const RectTransform& rect);
  const ChestCellView* FindChestCell(bool (MetagameChest::*is)() const) const;

  std::vector<Connection> _connections;
  Lifetime _lifetime;
};

}  // namespace Skelder
