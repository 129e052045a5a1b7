#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Skelder {

// The other end of the players' connection, for one machine: keeps the players, serves the game configuration
// by its hash over HTTP, and answers the match server's calls. Runs from its making to its end, on threads of
// its own.
class Backend {
public:
  struct Setup {
    std::string Address = "127.0.0.1";
    // 0 takes a free port.
    int Port = 3051;      // players
    int HttpPort = 3052;  // GET /hashes/HASH, and / for the time
    // Calls of match servers are not told apart: listen to this machine or to a private network only.
    std::string ClusterHost = "127.0.0.1";
    int ClusterPort = 3053;
    std::vector<std::string> MatchServers;  // host:port of their gRPC endpoints
    std::string Etcd;                       // finds the match servers instead, e.g. http://localhost:4001
    std::string EtcdPrefix = "skelder/";
    std::string Nats;               // speaks to them instead of gRPC, e.g. nats://localhost:4222
    std::string Stack = "default";  // for match servers of the same one
    std::string Certificate, Key;   // PEM text
    std::string GameConfig;         // the bytes to serve
    std::string PlayersFile = ":memory:";
    bool Cheats = false;
    std::string SocialNetwork;  // the file of its users, or none
    // Given as the error of every request: "QZR-503" is maintenance, "QZR-010" asks for an update.
    std::string Refusal;
  };

  // Throws std::runtime_error when a port, a file or the configuration can't be had.
  explicit Backend(const Setup& setup);
  ~Backend();
  Backend(const Backend&) = delete;

  int Port() const;
  int HttpPort() const;
  int ClusterPort() const;
  const std::string& ConfigHash() const;

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
