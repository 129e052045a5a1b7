#pragma once

#include <functional>
#include <string>

#include "engine/World.h"
#include "engine/http/HttpClient.h"
#include "net/RoomRemote.h"
#include "net/ServerDefines.h"

namespace Skelder {

// Sends a request. Routines can wait for the answer.
Answer<HttpAnswer> Send(HttpClient& http, const HttpRequest& request);

// Tells the matchmaker which match can be joined on this server. AgonesClient decides when. The routines end
// with the world at the latest.
class MatchmakerClient final : public MatchmakerClientInterface {
public:
  MatchmakerClient(HttpClient& http, const ServerDefines& defines) : _http(http), _defines(defines) {}

  // `host` is the address at which players connect, by default this machine. `registered` is only called
  // after a success.
  Routine RegisterRoomRequest(std::function<void(bool)> registered, std::string host);
  Routine UnregisterRoomRequest();
  Routine StartMatchRequest();
  // Tries only once. The request always names the game "skelder" and the room type "default".
  Routine ResyncRoomRequest();

private:
  struct Register;
  Register Describe() const;
  // The settings say how often to try, and how long to wait in between.
  Routine Retry(std::string endpoint, std::string body, std::function<void(bool)> done);

  HttpClient& _http;
  const ServerDefines& _defines;
  std::string _roomId;  // empty before the first registration
};

}  // namespace Skelder
