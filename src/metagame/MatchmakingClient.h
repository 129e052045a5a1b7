#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/Lifetime.h"
#include "engine/World.h"
#include "metagame/IMetagameClient.h"
#include "metagame/MetagameCacheCollection.h"
#include "metagame/MetagameClientQueue.h"
#include "metagame/MetagameLoaderClient.h"
#include "net/GameNetworkClient.h"

namespace protos {
class FindMatchAnswer;
class FindMatchArgs;
}  // namespace protos

namespace Skelder {

// Finds a match on a server and connects to it. Each matchmaking screen has one. The caller creates the match
// itself and then uses the connection.
class MatchmakingClient {
public:
  using NetworkClient = std::shared_ptr<GameNetworkClientRemote>;
  using Success = std::function<void(const protos::FindMatchAnswer&, NetworkClient)>;

  // Needs the world's PlayerPreferences.
  MatchmakingClient(World& world, MetagameClientQueue& queue, std::shared_ptr<MetagamePlayerCache> player,
                    IMetagamePushClient& client);

  // The region in which matches are searched: the one that operators force on all players, or else the
  // player's own.
  static std::string RegionOf(World& world);

  // Calls one of the two callbacks within 20 s after the backend's answer, unless the backend demands an
  // update of the game or is under maintenance. `gameMode` is a GameModeString.
  void FindMatch(const std::string& gameMode, Success success, CodeCallback failure);

  // Throws std::invalid_argument if the match's address is wrong.
  NetworkClient GetNetworkClient(const protos::FindMatchAnswer& match);
  NetworkClient GetNetworkClient(const MatchInfo& match) {
    return GetNetworkClient(match.MatchId, match.Address);
  }
  NetworkClient GetNetworkClient(const std::string& matchId, const std::string& address);

private:
  // Asks the backend to search. `isRepeated` is true after the first answer was lost.
  void AskForMatch(const protos::FindMatchArgs& args, CodeCallback fail, bool isRepeated = false);

  World& _world;
  MetagameClientQueue& _queue;
  const std::shared_ptr<MetagamePlayerCache> _player;
  Signal<const protos::FindMatchAnswer&> _onFindMatch;
  Connection _push;
  Lifetime _lifetime;
};

}  // namespace Skelder
