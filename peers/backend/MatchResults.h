#pragma once

#include <cstdint>
#include <string>

#include "PlayerCaches.h"

namespace protos {
class EnterRoomArgs;
class GetPlayerProfileAnswer;
class PlayerExitAnswer;
class PlayerExitArgs;
}  // namespace protos

namespace Skelder {

struct PlayerRecord;
class PlayerStore;

// Tells match servers what a player brings into a match, and gives the player what it has won there.
class MatchResults {
public:
  MatchResults(const MetagameConfigCollection& config, const Clock& clock, PlayerStore& players)
      : _config(config), _clock(clock), _players(players) {}

  protos::GetPlayerProfileAnswer EnterRoom(const protos::EnterRoomArgs& args);
  // The match server repeats a result with the same id until it is confirmed. A result doesn't say to which
  // match it belongs, and the results of two matches can arrive in any order. So one result counts for each
  // match that the player has entered.
  protos::PlayerExitAnswer ExitRoom(const protos::PlayerExitArgs& args, uint64_t resultId);

private:
  void Apply(const protos::PlayerExitArgs& result, PlayerRecord& record, PlayerCaches& state);
  int32_t GoldLeftToday(PlayerRecord& record, const PlayerCaches& state) const;
  int64_t Today() const;  // counted from 1970

  const MetagameConfigCollection& _config;
  const Clock& _clock;
  PlayerStore& _players;
};

}  // namespace Skelder
