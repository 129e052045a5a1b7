#include "engine/rpc/ClusterClient.h"

#include "engine/rpc/Frames.h"

namespace Skelder {

using skelder::rpc::Cluster;
using skelder::rpc::Frame;

struct ClusterClient::Core {
  std::unique_ptr<Cluster::Stub> Stub;
};

ClusterClient::ClusterClient(const std::string& host, int port) : _core(std::make_unique<Core>()) {
  grpc::ChannelArguments arguments;
  arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
  // A server that comes back is found within a second.
  arguments.SetInt(GRPC_ARG_INITIAL_RECONNECT_BACKOFF_MS, 100);
  arguments.SetInt(GRPC_ARG_MAX_RECONNECT_BACKOFF_MS, 1000);
  _core->Stub = Cluster::NewStub(
      grpc::CreateCustomChannel(ToAddress(host, port), grpc::InsecureChannelCredentials(), arguments));
}
ClusterClient::~ClusterClient() = default;

std::string ClusterClient::Call(const std::string& route, std::string payload, double timeoutSeconds,
                                uint64_t id) {
  grpc::ClientContext context;
  context.set_deadline(std::chrono::system_clock::now() +
                       std::chrono::milliseconds(static_cast<int64_t>(timeoutSeconds * 1000)));
  Frame answer;
  const grpc::Status status = _core->Stub->Call(&context, ToCall(route, std::move(payload), id), &answer);
  if (!status.ok())
    throw ClusterError({"YQV-500", route + " failed: " + status.error_message(), {}},
                       status.error_code() == grpc::UNAVAILABLE);
  return PayloadOf(std::move(answer));
}

}  // namespace Skelder
