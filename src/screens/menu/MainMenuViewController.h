#pragma once

#include "screens/menu/MainMenuView.h"

namespace Skelder {

// The home of the player between matches: the selected animal, the team, won chests, and the way to play.
class MainMenuViewController final : public MenuViewController<MainMenuView> {
public:
  explicit MainMenuViewController(const ViewControllerFactory& screens)
      : ViewControllerOf(screens.View("MainMenuView"), screens, MainMenu) {}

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
  bool IsInTeam() const;

  // The game mode
  void ShowGameMode(std::optional<GameMode> mode);
  void OpenGameModeScreen();
  void GameModeButtonClicked(GameMode mode);

  // A new player's way: to the bot matches, the first chest and the first upgrade.
  void CheckTutorial();
  void Highlight(SceneObject& control, const RectTransform& rect);
  const ChestCellView* FindChestCell(bool (MetagameChest::*is)() const) const;

  std::vector<Connection> _connections;
  Lifetime _lifetime;
};

}  // namespace Skelder
