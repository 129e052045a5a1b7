#pragma once

#include <unordered_map>
#include <vector>

#include "PlayerCaches.h"
#include "PlayerStore.h"
#include "metagame/RouteHandlers.h"

namespace Skelder {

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
  const std::unordered_map<std::string, uint64_t>& Online;  // connections by player id
  Random& Draws;
  const std::map<std::string, std::string>& RoomsForPing;
  bool Cheats;
  std::vector<PushedMessage> Pushed{};

  bool IsOnline(const std::string& playerId) const { return Online.contains(playerId); }
  // Nothing happens if that player is not online: the next login tells the state.
  template <class Message>
  void Push(const std::string& playerId, const PushRoute<Message>& route,
            const std::type_identity_t<Message>& message) {
    Pushed.push_back({playerId, route.Name, message.SerializeAsString()});
  }
};

// All that a logged-in player can ask.
RouteHandlers<PlayerRequest> PlayerRoutes();

}  // namespace Skelder
