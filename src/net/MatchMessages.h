#pragma once

#include "engine/net/Network.h"
#include "net/NetworkLayout.h"
#include "net/TokenSeal.h"

// The messages of a match that don't belong to an object.
namespace Skelder {

// The server's first message to a new client. The client answers with GameNetworkPlayerReadyMsg when its
// match is loaded.
// Never change this message or GameNetworkLayoutMsg: they tell games of other releases that these can't join.
struct GameNetworkChallengeMsg {
  static constexpr uint8_t MessageId = 100;
  Bytes Challenge;
  uint32_t Layout = 0;  // the number of the server's NetworkLayout
  static constexpr auto Fields = FieldList(Field("Challenge", &GameNetworkChallengeMsg::Challenge),
                                           Field("Layout", &GameNetworkChallengeMsg::Layout));
};

struct GameNetworkPlayerReadyMsg {
  static constexpr uint8_t MessageId = 101;
  std::string PlayerToken;  // encrypted, except in a match inside the client
  std::string Id;           // the player's public id
  static constexpr auto Fields = FieldList(Field("PlayerToken", &GameNetworkPlayerReadyMsg::PlayerToken),
                                           Field("Id", &GameNetworkPlayerReadyMsg::Id));
};

// Sent by a client whose layout has another number than the server's. The server answers with its own layout.
// Both log the difference and close the connection.
struct GameNetworkLayoutMsg {
  static constexpr uint8_t MessageId = 103;
  NetworkLayout Layout;
  static constexpr auto Fields = FieldList(Field("Layout", &GameNetworkLayoutMsg::Layout));
};

// Sent to the players in the match: from now on, the end of the connection isn't an error.
struct GameMatchFinishedMsg {
  static constexpr uint8_t MessageId = 102;
  static constexpr auto Fields = FieldList();
};

}  // namespace Skelder
