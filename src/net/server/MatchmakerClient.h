#pragma once

#include <functional>
#include <string>

#include "engine/World.h"
#include "engine/http/HttpClient.h"
#include "net/RoomRemote.h"
#include "net/ServerDefines.h"

namespace Skelder {

// Sends a request; a routine waits for the answer.
Answer<HttpAnswer> Send(HttpClient& http, const HttpRequest& request);

// Tells the matchmaker which match can be joined at this server. The sidecar's client decides when. Routines
// run to their end, or stop with the world.
class MatchmakerClient final : public MatchmakerClientInterface {
public:
  MatchmakerClient(HttpClient& http, const ServerDefines& defines) : _http(http), _defines(defines) {}

  // `host` is where players connect; without one, this machine. `registered` is called only for a success.
  Routine RegisterRoomRequest(std::function<void(bool)> registered, std::string host);
  Routine UnregisterRoomRequest();
  Routine StartMatchRequest();
  // Once, without a repetition. Its address always names the game "skelder" and the room type "default".
  Routine ResyncRoomRequest();

private:
  struct Register;
  Register Describe() const;
  // As often and with such pauses as the settings have it.
  Routine Retry(std::string endpoint, std::string body, std::function<void(bool)> done);

  HttpClient& _http;
  const ServerDefines& _defines;
  std::string _roomId;  // none before the first registration
};

}  // namespace Skelder
