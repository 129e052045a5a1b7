#pragma once

#include <memory>

#include "match/Match.h"
#include "net/GameNetworkServer.h"
#include "net/RoomRemote.h"

namespace Skelder {

// Plays the matches of a dedicated server, one after another, in the same process.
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
  // Opens the first match. Throws std::runtime_error if the server can't start.
  ServerMatches(World& world, Setup setup);
  ServerMatches(const ServerMatches&) = delete;

  // Called between two steps of the world: ends a finished match, and begins the next one 5 seconds later.
  void Update();
  // True from the moment when the first player joins until all results are stored. The process shouldn't end
  // during that time.
  bool IsRunningMatch() const;
  // null between two matches
  Match* Current() const { return _match.get(); }
  // Raised when a new match can be joined.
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
