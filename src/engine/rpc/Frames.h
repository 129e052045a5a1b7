#pragma once

#include <functional>
#include <grpcpp/grpcpp.h>
#include <memory>
#include <string>

#include "connection.grpc.pb.h"
#include "engine/rpc/QuentaResult.h"

// For the .cpp files that send and answer frames over any transport.
namespace Skelder {

skelder::rpc::Frame ToCall(const std::string& route, std::string payload, uint64_t id);
// Throws ClusterError if the answer is an error.
std::string PayloadOf(skelder::rpc::Frame answer);

skelder::rpc::Frame ToFrame(uint64_t id, QuentaResult result);

// Calls a handler. If it throws, the caller gets an error.
QuentaResult Shielded(const std::string& route, const std::function<QuentaResult()>& answer);

// Returns host:port, with brackets around an IPv6 address. Without them, gRPC takes its end for the port.
std::string ToAddress(const std::string& host, int port);

// Port 0 uses any free port. `taken` receives the port that is used. Throws std::runtime_error.
std::unique_ptr<grpc::Server> Listen(grpc::Service& service, const std::string& host, int port,
                                     std::shared_ptr<grpc::ServerCredentials> credentials, int& taken);
void EndNow(grpc::Server& server);

}  // namespace Skelder
