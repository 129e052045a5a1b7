#pragma once

#include <functional>
#include <string>

#include "net/server/MatchmakerClient.h"

namespace Skelder {

// Reports this server's life to the orchestrator's sidecar on the same machine, learns from it where players
// reach the server, and keeps the matchmaker in step. It never cuts a match: where the server has to go, it
// asks for that.
class AgonesClient {
public:
  struct Status {
    static constexpr const char* Creating = "creating";
    static constexpr const char* Ready = "ready";
    static constexpr const char* Allocated = "allocate";
    static constexpr const char* Shutdown = "shutdown";
    static constexpr const char* Terminating = "terminating";
    static constexpr const char* Terminated = "terminated";
  };

  // `requestExit` ends the process once no match runs. Everything stops with this client.
  AgonesClient(World& world, HttpClient& http, const ServerDefines& defines, MatchmakerClient& matchmaker,
               std::function<void()> requestExit);
  ~AgonesClient();
  AgonesClient(const AgonesClient&) = delete;

  // The server listens: it is announced, and shows every few seconds that it lives.
  void Initialize();
  // After each match, for the next one.
  void Restart();
  // The last word, before the process ends.
  Routine Shutdown();

  // Where players reach this server, once the sidecar has told.
  std::function<void(const std::string& host)> OnHost;

private:
  Routine ChangeStatus(std::string status);
  Routine Ping();
  Routine SetHost();
  Routine RegisterRoom();
  Routine RestartNow();
  Answer<HttpAnswer> Post(const std::string& path, const std::string& body = "");

  World& _world;
  HttpClient& _http;
  const ServerDefines& _defines;
  MatchmakerClient& _matchmaker;
  const std::function<void()> _requestExit;
  std::string _host;
  std::string _currentStatus = Status::Creating;
  RoutineHandle _ping, _life;
};

}  // namespace Skelder
