#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "engine/Fields.h"

namespace Skelder {

// Where and how a dedicated server runs. Each deployment sets it with environment variables, which are listed
// in the .cpp file. The defaults fit a developer's machine and a match inside the client.
struct ServerDefines {
  // What this server publishes about itself in the cluster.
  struct CorvaneMetadata {
    std::string Region, GrpcHost, GrpcPort;
  };
  // What this server reads about the other servers.
  struct ServerMetadata {
    std::string Stack;
    static constexpr auto Fields = FieldList(Field("stack", &ServerMetadata::Stack));
  };

  CorvaneMetadata Metadata;
  std::string CorvaneUrl = "http://localhost:8080";
  std::string CorvaneScheduler = "skelder";
  std::string MatchmakerUrl = "http://localhost:9002";

  // The cluster, in which servers find and call each other
  std::string EtcdAddr = "http://localhost:4001";
  std::string EtcdPrefix = "skelder/";
  std::string NatsAddr = "nats://localhost:4222";
  bool UseGRPC = true;   // false uses NATS
  std::string GrpcHost;  // the machine's name
  std::string GrpcPort = "3434";
  int32_t RpcReqTimeout = 5000;   // milliseconds
  std::string Stack = "default";  // this server uses the "metagame" servers of the same stack

  // The game configuration is fetched from this address + "/" + its hash.
  std::string S3Addr = "http://localhost:3052/hashes";
  uint16_t ServerPort = 7788;
  // File with the secret key that decrypts the clients' tokens, as 64 hexadecimal digits.
  std::string MatchKeyFile;
  bool CheatsEnabled = false;

  double JaegerProbability = 1;
  std::string JaegerServiceName = "skelder-game";
  bool JaegerEnabled = false;

  // The orchestrator's sidecar
  bool AgonesEnabled = false;
  std::string AgonesAddr = "localhost:59358";
  int32_t AgonesPingInterval = 5;  // seconds, like those below
  int32_t AgonesMaxRetries = 5;
  int32_t AgonesRetryIntervalInSec = 5;

  // The matchmaker, which knows this room by these three names
  int32_t MatchmakerMaxRetries = 5;
  int32_t MatchmakerRetryIntervalInSec = 5;
  std::string RoomRegion = "na";
  std::string GameId = "skelder";
  std::string RoomType = "default";

  using Environment = std::function<std::optional<std::string>(const char* variable)>;
  // Throws std::runtime_error with the variable's name, its value and what was expected. An empty variable
  // keeps the default.
  static ServerDefines Load(const Environment& environment);
  static ServerDefines Load();

  // The machine's name. Several servers can run on one machine, so those with another port than usual add it.
  std::string ServerId() const;
  // Returns the metadata as JSON.
  std::string GetCorvaneMetadataStr() const;
};

}  // namespace Skelder
