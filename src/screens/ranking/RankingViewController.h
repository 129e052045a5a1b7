#pragma once

#include <map>

#include "engine/Routine.h"
#include "screens/Menus.h"
#include "screens/ranking/RankingView.h"

namespace Skelder {

// The best players, overall or with one character, and always the player's own row.
class RankingViewController final : public SceneViewControllerImplementation<RankingView> {
public:
  // Of all players for an empty id.
  RankingViewController(const ViewControllerFactory& screens, const std::string& character);
  void Dismiss() override {}

protected:
  void Present() override {}
  void OnBackPressed() override { CloseRanking(); }

private:
  void RankingChange(const std::string& key);
  void Load(const std::string& key);
  // The player's own row comes on top of what the backend has sent.
  void AddOwnRow(const std::string& key, RankingRows rows);
  void Keep(const std::string& key, RankingRows rows);
  // Lists that are older than a minute are loaded again.
  Routine Clock();
  void CloseRanking();

  const MetagameRankingClient _client;
  const std::shared_ptr<MetagamePlayerCache> _player;
  std::map<std::string, RankingRows> _lists;
  std::string _shown;  // the key of the tab that is on
  RoutineHandle _clock;
  Lifetime _lifetime;
};

}  // namespace Skelder
