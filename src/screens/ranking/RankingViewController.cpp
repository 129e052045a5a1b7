#include "screens/ranking/RankingViewController.h"

#include "core/CharactersConfigObject.h"
#include "engine/Log.h"
#include "protocol/player.pb.h"
#include "protocol/player_position_in_ranking.pb.h"

namespace Skelder {

RankingViewController::RankingViewController(const ViewControllerFactory& screens,
                                             const std::string& character)
    : ViewControllerOf(screens.View<"ui/RankingView">()),
      _client(screens.Shared.Clients.GetRankingClient()),
      _player(screens.Shared.Clients.Caches.PlayerCache) {
  _view->CloseButton->OnClick.ConnectForever([this] { DismissAndDestroy(); });
  _view->OnRankingChange.ConnectForever([this](const std::string& key) { RankingChange(key); });
  _view->SetupButtons(character, screens.Shared.GameConfig->CharactersConfig.CharacterObjects());
  RankingChange(character);
}

void RankingViewController::RankingChange(const std::string& key) {
  _shown = key;
  _view->Loading();
  const auto known = _lists.find(key);
  known == _lists.end() ? Load(key) : _view->Setup(_player->PublicId(), known->second);
}

// After an error, the icon rotates until the player selects another tab.
void RankingViewController::Load(const std::string& key) {
  LogInfo("loading from server " + (key.empty() ? "all" : key));
  const auto success = _lifetime.Bind([this, key](const MetagameRankingClient::Page& page) {
    RankingRows rows;
    for (const protos::Player& player : page)
      rows.push_back({player.id(), player.name(), player.rank(), player.score()});
    AddOwnRow(key, std::move(rows));
  });
  const auto failure = [](const std::string& code) { LogWarning("error on loading ranking " + code); };
  key.empty() ? _client.GetRankingPlayers(0, success, failure)
              : _client.GetCharRanking(0, key, success, failure);
}

void RankingViewController::AddOwnRow(const std::string& key, RankingRows rows) {
  if (FindPlayer(rows, _player->PublicId()) < rows.size()) return Keep(key, std::move(rows));
  rows.push_back({_player->PublicId(), _player->Name, 0, key.empty() ? _player->Trophies : 0});
  if (key.empty()) return Keep(key, std::move(rows));
  _client.GetPositionInCharRanking(
      key, _lifetime.Bind([this, key, rows](const protos::PlayerPositionInRanking& own) mutable {
        rows.back().Rank = own.rank();
        rows.back().Points = own.score();
        Keep(key, std::move(rows));
      }),
      _lifetime.Bind([this, key, rows](const std::string& code) {
        LogWarning("error on loading player in ranking " + code);
        Keep(key, rows);
      }));
}

void RankingViewController::Keep(const std::string& key, RankingRows rows) {
  const auto [kept, isNew] = _lists.emplace(key, std::move(rows));
  if (!isNew) return;  // if the player left a tab and opened it again, there are two answers
  _clock.Stop();
  _clock = _view->StartRoutine(Clock());
  if (key == _shown) _view->Setup(_player->PublicId(), kept->second);
}

Routine RankingViewController::Clock() {
  co_await Seconds(60);
  _lists.clear();
}

}  // namespace Skelder
