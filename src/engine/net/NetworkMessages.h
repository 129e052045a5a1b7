#pragma once

#include <cstdint>

namespace Skelder::NetworkMessageId {

// The layer's own messages. What the match adds begins at 100.
enum : uint8_t {
  // server to client
  Spawn = 1,    // id, asset, whether it is the client's player, position, the whole state
  Remove = 2,   // id
  Changes = 3,  // id, changed components with their changes
  Call = 4,     // id, component, call, arguments
  Player = 5,   // id of the object through which the client acts now
  Refused = 6,
  Pong = 7,  // number, the server's time, which of the last 32 pings arrived
  // client to server
  Command = 20,  // id, component, call, arguments
  Ping = 21,     // number
  FirstOfTheMatch = 100,
};

}  // namespace Skelder::NetworkMessageId
