#pragma once

#include <functional>
#include <grpcpp/grpcpp.h>
#include <memory>
#include <string>

#include "connection.grpc.pb.h"
#include "engine/rpc/QuentaResult.h"

// For the .cpp files that send and answer frames, whatever carries them.
namespace Skelder {

skelder::rpc::Frame ToCall(const std::string& route, std::string payload, uint64_t id);
// Throws ClusterError for a failure.
std::string PayloadOf(skelder::rpc::Frame answer);

skelder::rpc::Frame ToFrame(uint64_t id, QuentaResult result);

// When a handler throws, only its caller goes without an answer.
QuentaResult Shielded(const std::string& route, const std::function<QuentaResult()>& answer);

// Port 0 takes a free one; `taken` is what it got. Throws std::runtime_error.
std::unique_ptr<grpc::Server> Listen(grpc::Service& service, const std::string& host, int port,
                                     std::shared_ptr<grpc::ServerCredentials> credentials, int& taken);
void EndNow(grpc::Server& server);

}  // namespace Skelder
