#include "engine/rpc/ClusterClient.h"

#include <grpcpp/grpcpp.h>

#include "connection.grpc.pb.h"

namespace Skelder {

using skelder::rpc::Cluster;
using skelder::rpc::Frame;

struct ClusterClient::Core {
  std::unique_ptr<Cluster::Stub> Stub;
};

ClusterClient::ClusterClient(const std::string& host, int port) : _core(std::make_unique<Core>()) {
  grpc::ChannelArguments arguments;
  arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
  _core->Stub = Cluster::NewStub(grpc::CreateCustomChannel(host + ":" + std::to_string(port),
                                                           grpc::InsecureChannelCredentials(), arguments));
}
ClusterClient::~ClusterClient() = default;

std::string ClusterClient::Call(const std::string& route, std::string payload, double timeoutSeconds,
                                uint64_t id) {
  grpc::ClientContext context;
  context.set_deadline(std::chrono::system_clock::now() +
                       std::chrono::milliseconds(static_cast<int64_t>(timeoutSeconds * 1000)));
  Frame call, answer;
  call.set_id(id);
  call.set_route(route);
  call.set_payload(std::move(payload));
  const grpc::Status status = _core->Stub->Call(&context, call, &answer);
  if (!status.ok()) throw ClusterError({"YQV-500", route + " failed: " + status.error_message(), {}});
  if (answer.has_failure()) throw ClusterError({answer.failure().code(), answer.failure().message(), {}});
  return std::move(*answer.mutable_payload());
}

}  // namespace Skelder
