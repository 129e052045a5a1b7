#include "net/ServerDefines.h"

#include <charconv>
#include <cstdlib>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <type_traits>
#include <unistd.h>

namespace Skelder {

namespace {

constexpr auto Variables = FieldList(
    Field("ROOM_REGION", &ServerDefines::RoomRegion), Field("GAME_ID", &ServerDefines::GameId),
    Field("ROOM_TYPE", &ServerDefines::RoomType), Field("ROOM_STACK", &ServerDefines::Stack),
    Field("CORVANE_URL", &ServerDefines::CorvaneUrl), Field("ETCD_ADDR", &ServerDefines::EtcdAddr),
    Field("ETCD_PREFIX", &ServerDefines::EtcdPrefix), Field("NATS_ADDR", &ServerDefines::NatsAddr),
    Field("S3_ADDR", &ServerDefines::S3Addr), Field("JAEGER_SVC_NAME", &ServerDefines::JaegerServiceName),
    Field("JAEGER_PROBABILITY", &ServerDefines::JaegerProbability),
    Field("JAEGER_ENABLED", &ServerDefines::JaegerEnabled),
    Field("RPC_REQ_TIMEOUT", &ServerDefines::RpcReqTimeout), Field("SERVER_PORT", &ServerDefines::ServerPort),
    Field("MATCH_KEY_FILE", &ServerDefines::MatchKeyFile), Field("GRPC_ENABLED", &ServerDefines::UseGRPC),
    Field("GRPC_HOST", &ServerDefines::GrpcHost), Field("GRPC_PORT", &ServerDefines::GrpcPort),
    Field("CHEATS_ENABLED", &ServerDefines::CheatsEnabled),
    Field("AGONES_ENABLED", &ServerDefines::AgonesEnabled), Field("AGONES_ADDR", &ServerDefines::AgonesAddr),
    Field("AGONES_PING_INTERVAL", &ServerDefines::AgonesPingInterval),
    Field("MATCHMAKER_MAX_RETRIES", &ServerDefines::MatchmakerMaxRetries),
    Field("MATCHMAKER_RETRY_INTERVAL_IN_SEC", &ServerDefines::MatchmakerRetryIntervalInSec),
    Field("AGONES_MAX_RETRIES", &ServerDefines::AgonesMaxRetries),
    Field("AGONES_RETRY_INTERVAL_IN_SEC", &ServerDefines::AgonesRetryIntervalInSec));

std::string Lower(std::string text) {
  for (char& letter : text)
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter + 'a' - 'A');
  return text;
}

// Returns false if the text isn't a value of this type.
template <class T>
bool Convert(const std::string& text, T& value) {
  if constexpr (std::is_same_v<T, std::string>) {
    value = text;
    return true;
  } else if constexpr (std::is_same_v<T, bool>) {
    value = Lower(text) == "true";
    return value || Lower(text) == "false";
  } else {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size();
  }
}

template <class T>
std::string Expected() {
  if constexpr (std::is_same_v<T, bool>) return "true or false";
  if constexpr (std::is_floating_point_v<T>) return "a number";
  if constexpr (std::is_same_v<T, uint16_t>) return "a whole number from 0 to 65535";
  return "a whole number";
}

std::string MachineName() {
  char name[256] = "localhost";
  gethostname(name, sizeof name - 1);
  return name;
}

}  // namespace

ServerDefines ServerDefines::Load(const Environment& environment) {
  ServerDefines defines;
  defines.GrpcHost = MachineName();
  auto load = [&]<class T>(std::string_view name, T ServerDefines::*member) {
    const std::string variable(name);
    auto text = environment(variable.c_str());
    if (!text || text->empty()) return;
    if (!Convert(*text, defines.*member))
      throw std::runtime_error("The environment variable " + variable + " is \"" + *text + "\": expected " +
                               Expected<T>());
    if (variable == "ROOM_REGION") defines.Metadata.Region = *text;
  };
  Variables([&](const auto&... variable) { (load(variable.Name, variable.Member), ...); });
  defines.Metadata.GrpcHost = defines.GrpcHost;
  defines.Metadata.GrpcPort = defines.GrpcPort;
  return defines;
}

ServerDefines ServerDefines::Load() {
  return Load([](const char* variable) -> std::optional<std::string> {
    const char* text = std::getenv(variable);
    return text ? std::optional<std::string>(text) : std::nullopt;
  });
}

std::string ServerDefines::ServerId() const {
  return MachineName() + (ServerPort == ServerDefines().ServerPort ? "" : ":" + std::to_string(ServerPort));
}

std::string ServerDefines::GetCorvaneMetadataStr() const {
  return nlohmann::ordered_json{
      {"region", Metadata.Region}, {"grpcHost", Metadata.GrpcHost}, {"grpcPort", Metadata.GrpcPort}}
      .dump();
}

}  // namespace Skelder
