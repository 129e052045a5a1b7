#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "engine/Fields.h"

namespace Skelder {

// Where and how a dedicated server runs. Each deployment sets it by environment variables, which the table in
// the .cpp file names; the defaults serve a developer's machine and the match inside the client.
struct ServerDefines {
  // This server publishes them when it registers with the cluster.
  struct CorvaneMetadata {
    std::string Region, GrpcHost, GrpcPort;
  };
  // It reads these of the other servers.
  struct ServerMetadata {
    std::string Stack;
    static constexpr auto Fields = FieldList(Field("stack", &ServerMetadata::Stack));
  };

  CorvaneMetadata Metadata;
  std::string CorvaneUrl = "http://localhost:8080";
  std::string CorvaneScheduler = "skelder";
  std::string MatchmakerUrl = "http://localhost:9002";

  // The cluster: how servers find and call each other
  std::string EtcdAddr = "http://localhost:4001";
  std::string EtcdPrefix = "skelder/";
  std::string NatsAddr = "nats://localhost:4222";
  bool UseGRPC = true;   // or else NATS
  std::string GrpcHost;  // the machine's name
  std::string GrpcPort = "3434";
  int32_t RpcReqTimeout = 5000;   // milliseconds
  std::string Stack = "default";  // whose "metagame" servers this one uses

  // The game configuration is fetched from here + "/" + its hash.
  std::string S3Addr = "http://localhost:3052/hashes";
  uint16_t ServerPort = 7788;
  // The secret half of the key to which clients seal their tokens: 64 hexadecimal digits.
  std::string MatchKeyFile;
  bool CheatsEnabled = false;

  double JaegerProbability = 1;
  std::string JaegerServiceName = "skelder-game";
  bool JaegerEnabled = false;

  // The orchestrator's sidecar
  bool AgonesEnabled = false;
  std::string AgonesAddr = "localhost:59358";
  int32_t AgonesPingInterval = 5;  // seconds, as below
  int32_t AgonesMaxRetries = 5;
  int32_t AgonesRetryIntervalInSec = 5;

  // The matchmaker, which knows this room by these three names
  int32_t MatchmakerMaxRetries = 5;
  int32_t MatchmakerRetryIntervalInSec = 5;
  std::string RoomRegion = "na";
  std::string GameId = "skelder";
  std::string RoomType = "default";

  using Environment = std::function<std::optional<std::string>(const char* variable)>;
  // Throws std::runtime_error that names the variable, what it holds and what was expected. A variable that
  // is empty leaves the default.
  static ServerDefines Load(const Environment& environment);
  static ServerDefines Load();

  // The machine's name alone would be that of every server on it.
  std::string ServerId() const;
  // The metadata as JSON text.
  std::string GetCorvaneMetadataStr() const;
};

}  // namespace Skelder
