#pragma once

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

// Tells backends which match this server has, and whether it lets a team in. It answers on the world's
// thread, so that a server that hangs doesn't look alive.
class RoomService final : public IClusterService {
public:
  // `address` is where players connect.
  RoomService(World& world, QuentaRoomRemote& room, std::string address, std::string region);

  QuentaResult AnswerCluster(uint64_t id, const std::string& route, const std::string& payload) override;

  std::string Address;
  bool TakesPlayers = true;  // not once the process is about to end

private:
  const MatchReferee* Referee() const;
  protos::RoomMatch Describe() const;
  protos::AuthorizeTeamAnswer AuthorizeTeam(const protos::AuthorizeTeamArgs& args);
  void ForgetTheAbsent();

  World& _world;
  QuentaRoomRemote& _room;
  const std::string _region;
  RouteHandlers<RoomService> _routes;
  std::map<std::string, double> _letInAt;      // players of whom nothing has been seen yet
  std::map<std::string, double> _forgottenAt;  // because they didn't come
};

}  // namespace Skelder
