#pragma once

#include <cstdint>

#include "engine/Bytes.h"
#include "engine/Log.h"

namespace Skelder {

namespace NetworkMessageId {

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

}  // namespace NetworkMessageId

// Takes one message in. What it can't be is its sender's fault and passes on; what else fails is this side's
// own, is logged, and costs no other message.
template <class F>
void GuardedButForWireErrors(F&& take) {
  try {
    take();
  } catch (const WireError&) {
    throw;
  } catch (...) {
    LogUtils::LogCurrentException();
  }
}

}  // namespace Skelder
