#pragma once

#include <stdexcept>
#include <unordered_map>
#include <vector>

#include "MatchServers.h"
#include "PlayerCaches.h"
#include "PlayerStore.h"
#include "Teams.h"
#include "metagame/RouteHandlers.h"
#include "protocol/friend_profile.pb.h"
#include "services/SocialNetworkFile.h"

namespace Skelder {

// Ends a request as an error. Where the route has its failures handled, that costs the player the connection,
// and the reload brings the true state.
struct RequestRefused : std::runtime_error {
  RequestRefused(std::string_view code, const std::string& reason) : std::runtime_error(reason), Code(code) {}
  std::string Code;
};

using OnlinePlayers = std::unordered_map<std::string, uint64_t>;  // connections by player id

inline protos::OnlineStatus StatusOf(const std::string& playerId, const OnlinePlayers& online,
                                     const MatchServers& matches) {
  if (matches.MatchOf(playerId)) return protos::BATTLE;
  return online.contains(playerId) ? protos::ONLINE : protos::OFFLINE;
}

// A handler's request: the player who asks, and what all handlers share. After the handler, `Record`,
// `State` and `Stored` are saved, then the answer and the pushes go out; a handler that throws changes
// nothing.
struct PlayerRequest {
  struct PushedMessage {
    std::string PlayerId;
    std::string_view Route;
    std::string Payload;
  };

  PlayerRecord& Record;
  PlayerCaches& State;
  // The answer that the player's next login gets. `State` is written over its part of it; what the caches
  // don't know, as offers and friends, is changed here.
  protos::AuthenticatePlayerAnswer& Stored;
  // For the other players. The one who asks is changed above: what is stored here would be overwritten.
  PlayerStore& Store;
  const OnlinePlayers& Online;
  Random& Draws;
  bool Cheats;
  Teams& Parties;
  const SocialNetworkFile& Network;
  int64_t Now;  // Unix seconds
  const MatchServers& Matches;
  std::vector<PushedMessage> Pushed{};
  std::vector<MatchSearch> Searches{};
  std::vector<std::string> TeamsNotReady{};  // whose searches end

  bool IsOnline(const std::string& playerId) const { return Online.contains(playerId); }
  protos::OnlineStatus StatusOf(const std::string& playerId) const {
    return Skelder::StatusOf(playerId, Online, Matches);
  }
  // Looks for a match for these players, as one team. Within 18 s each of them is pushed where it is, or a
  // code that isn't "QZR-200". Without a region any will do. False for a mode that isn't played on servers.
  bool FindMatch(std::vector<std::string> playerIds, const std::string& teamId, const std::string& gameMode,
                 const std::string& region, const PushRoute<protos::FindMatchAnswer>& push);
  // Nothing happens if that player is not online: the next login tells the state.
  template <class Message>
  void Push(const std::string& playerId, const PushRoute<Message>& route,
            const std::type_identity_t<Message>& message) {
    Pushed.push_back({playerId, route.Name, message.SerializeAsString()});
  }
};

// All that a logged-in player can ask.
RouteHandlers<PlayerRequest> PlayerRoutes();
// Before a request, whoever makes it: teams don't wait for those who have left the game.
void RemoveAbsentMembers(PlayerRequest& request);
// Before a search of the player's own.
void LeaveTeamSearch(PlayerRequest& request);
// Once the player has chosen another one.
void TellTeamOfCharacter(PlayerRequest& request);

}  // namespace Skelder
