#pragma once

#include <memory>

#include "match/Match.h"
#include "net/GameNetworkServer.h"
#include "net/RoomRemote.h"

namespace Skelder {

// The matches of a dedicated server, one after another in the same process.
class ServerMatches {
public:
  struct Setup {
    std::shared_ptr<GameConfig> Config;
    std::shared_ptr<IClusterServerInterface> Cluster;
    std::shared_ptr<QuentaRoomRemote> Room;
    TokenSeal::Key SecretKey{};
    uint16_t Port = 0;
    bool CheatsEnabled = false;
    ChestPointsRule ChestPoints;
    ItemEffects Items;
  };
  // Serves the first match. Throws std::runtime_error when that isn't possible.
  ServerMatches(World& world, Setup setup);
  ServerMatches(const ServerMatches&) = delete;

  // Between two steps of the world: ends a match that is over, and begins the next one 5 s later.
  void Update();
  // From the first player's coming until every result is booked. Whoever ends the process waits for it.
  bool IsRunningMatch() const;
  // Null between two matches
  Match* Current() const { return _match.get(); }
  // Another match can be joined, by whom the room lets in.
  Signal<> OnMatch;

private:
  void Begin();
  void SetTeamSize(uint32_t size);

  World& _world;
  const Setup _setup;
  std::unique_ptr<Match> _match;
  double _nextAt = 0;
  Connection _teamSize;
};

}  // namespace Skelder
