#pragma once

#include <map>

#include "engine/Routine.h"
#include "screens/Menus.h"
#include "screens/ranking/RankingView.h"

namespace Skelder {

// Shows the best players, overall or with one character, and always the player's own row.
class RankingViewController final : public SceneViewControllerImplementation<RankingView> {
public:
  // An empty id shows the ranking of all players.
  RankingViewController(const ViewControllerFactory& screens, const std::string& character);
  void Dismiss() override {}

protected:
  void Present() override {}
  void OnBackPressed() override { DismissAndDestroy(); }

private:
  void RankingChange(const std::string& key);
  void Load(const std::string& key);
  // Adds the player's own row to those from the backend.
  void AddOwnRow(const std::string& key, RankingRows rows);
  void Keep(const std::string& key, RankingRows rows);
  // Loads lists again when they are older than a minute.
  Routine Clock();

  const MetagameRankingClient _client;
  const std::shared_ptr<MetagamePlayerCache> _player;
  std::map<std::string, RankingRows> _lists;
  std::string _shown;  // the key of the present tab
  RoutineHandle _clock;
  Lifetime _lifetime;
};

}  // namespace Skelder
