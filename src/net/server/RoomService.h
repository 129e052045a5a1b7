#pragma once

#include <chrono>
#include <map>
#include <string>

#include "engine/World.h"
#include "engine/cluster/QuentaCluster.h"
#include "metagame/RouteHandlers.h"

namespace protos {
class AuthorizeTeamArgs;
}

namespace Skelder {

class MatchReferee;
class QuentaRoomRemote;

// Tells backends which match this server plays, and whether a team can join it. It answers on the world's
// thread, so that a server that hangs doesn't seem to be alive.
class RoomService final : public IClusterService {
public:
  // `address` is where players connect.
  RoomService(World& world, QuentaRoomRemote& room, std::string address, std::string region);

  QuentaResult AnswerCluster(uint64_t id, const std::string& route, const std::string& payload) override;

  // True while somebody who was let in loads the arena, before the lobby opens. The process shouldn't end
  // during that time.
  bool ExpectsPlayers();

  std::string Address;
  bool TakesPlayers = true;                      // false when the process is about to end
  std::chrono::milliseconds LongestFrame{2000};  // after that, backends hear that the server is busy

private:
  const MatchReferee* Referee() const;
  protos::RoomMatch Describe() const;
  protos::AuthorizeTeamAnswer AuthorizeTeam(const protos::AuthorizeTeamArgs& args);
  void ForgetTheAbsent();

  World& _world;
  QuentaRoomRemote& _room;
  const std::string _region;
  RouteHandlers<RoomService> _routes;
  std::map<std::string, double> _letInAt;  // when each player was last let in who hasn't connected yet
  double _waitsSince = 0;                  // when the first of them was let in
  double _waitsUntil = 0;                  // players who are let in before then don't start a new wait
};

}  // namespace Skelder
