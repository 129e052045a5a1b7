#pragma once

#include "engine/net/Network.h"
#include "net/NetworkLayout.h"
#include "net/TokenSeal.h"

// The match's messages that belong to no object.
namespace Skelder {

// Server to a new client, which answers with a GameNetworkPlayerReadyMsg once its match is built.
struct GameNetworkChallengeMsg {
  static constexpr uint8_t MessageId = 100;
  Bytes Challenge;
  uint32_t Layout = 0;  // the number of the server's NetworkLayout
  static constexpr auto Fields = FieldList(Field("Challenge", &GameNetworkChallengeMsg::Challenge),
                                           Field("Layout", &GameNetworkChallengeMsg::Layout));
};

struct GameNetworkPlayerReadyMsg {
  static constexpr uint8_t MessageId = 101;
  std::string PlayerToken;  // sealed, but in a match inside the client
  std::string Id;           // the player's public id
  static constexpr auto Fields = FieldList(Field("PlayerToken", &GameNetworkPlayerReadyMsg::PlayerToken),
                                           Field("Id", &GameNetworkPlayerReadyMsg::Id));
};

// A client whose layout has another number sends it, and gets the server's. Both log what differs, and part.
struct GameNetworkLayoutMsg {
  static constexpr uint8_t MessageId = 103;
  NetworkLayout Layout;
  static constexpr auto Fields = FieldList(Field("Layout", &GameNetworkLayoutMsg::Layout));
};

// Server to all: the connection may end from now on.
struct GameMatchFinishedMsg {
  static constexpr uint8_t MessageId = 102;
  static constexpr auto Fields = FieldList();
};

}  // namespace Skelder
