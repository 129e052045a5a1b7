#pragma once

#include <cstdint>

#include "engine/Bytes.h"
#include "engine/Log.h"

namespace Skelder {

namespace NetworkMessageId {

// The messages of this layer. The numbers from 100 on are for the match.
enum : uint8_t {
  // server to client
  Spawn = 1,    // id, template, whether it is the client's player, position, whole state
  Remove = 2,   // id
  Changes = 3,  // id, changed components with their changes
  Call = 4,     // id, component, call, arguments
  Player = 5,   // id of the object through which the client acts now
  Refused = 6,
  Pong = 7,  // number, the server's time, and which of the last 32 pings have arrived
  // client to server
  Command = 20,  // id, component, call, arguments
  Ping = 21,     // number
};

}  // namespace NetworkMessageId

// Processes a message. If the message is invalid, the exception is passed on, because it is the sender's
// fault. All other exceptions are logged, so that the next messages can be processed.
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
