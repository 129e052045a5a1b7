#include <csignal>
#include <cstdlib>
#include <grpcpp/grpcpp.h>
#include <gtest/gtest.h>
#include <regex>

#include "../support/MatchServerPorts.h"
#include "BackendProcess.h"
#include "Device.h"
#include "Wire.h"
#include "connection.grpc.pb.h"

namespace Skelder {
namespace {

// The real HAProxy with the files that operators install.
class Haproxy {
public:
  Haproxy(const std::string& folder, int backendPort) : _id(folder + "/haproxy.pid") {
    const std::string source = SKELDER_SOURCE_DIR "/peers/backend/haproxy/";
    std::string settings = ReadWholeFile(source + "haproxy.cfg").value();
    for (const auto& [shipped, here] : {std::pair(std::string("/etc/haproxy"), folder),
                                        {"\n *(chroot|user|group) .*", ""},
                                        {" :3051", " 127.0.0.1:" + std::to_string(Port)},
                                        {":3061", ":" + std::to_string(backendPort)},
                                        // HAProxy 3.0 can hold back answers until this has passed.
                                        {"connect 5s", "connect 1m"}}) {
      const std::regex pattern(shipped);
      EXPECT_TRUE(std::regex_search(settings, pattern)) << shipped;
      settings = std::regex_replace(settings, pattern, here);
    }
    WriteWholeFile(folder + "/haproxy.cfg", settings);
    WriteWholeFile(folder + "/message-limit.lua", ReadWholeFile(source + "message-limit.lua").value());
    WriteWholeFile(folder + "/players.pem",
                   BuildFile("certificates/server.crt") + BuildFile("certificates/server.key"));
    // Returns when players can connect. Each warning is an error.
    const std::string start = "/usr/sbin/haproxy -D -dW -p " + _id + " -f " + folder + "/haproxy.cfg";
    EXPECT_EQ(std::system(start.c_str()), 0);
  }
  ~Haproxy() {
    if (const auto id = ReadWholeFile(_id)) kill(std::stoi(*id), SIGTERM);
  }
  static constexpr auto& Port = MatchServerPorts::Port;

private:
  const std::string _id;
};

TEST(Haproxy, LetsPlayersThroughButNoLongMessages) {
  const std::string folder = NewFolder("-haproxy");
  Ports ports;
  const BackendProcess backend(folder, ports);
  Wire wire(ports.Players);
  const Haproxy haproxy(folder, wire.Port);
  Device device(folder, {haproxy.Port, ports.Http});
  ASSERT_TRUE(device.Start()) << device.Failure;

  const auto stub = skelder::rpc::Players::NewStub(
      grpc::CreateChannel("localhost:" + std::to_string(haproxy.Port),
                          grpc::SslCredentials({.pem_root_certs = BuildFile("certificates/ca.crt")})));
  grpc::ClientContext context;
  const auto stream = stub->Connect(&context);
  skelder::rpc::Frame frame, answer;
  ASSERT_TRUE(stream->Read(&answer)) << "the greeting";
  const auto send = [&](size_t size, bool waitsForMore = false) {
    frame.set_id(frame.id() + 1);
    frame.set_payload(std::string(size, 'x'));
    grpc::WriteOptions options;
    if (waitsForMore) options.set_buffer_hint();
    stream->Write(frame, options);
  };
  // HTTP/2 sends the short ones at once, and the long one in several parts.
  for (size_t size = 0; size < 100; size++) send(size, true);
  send(65'500);
  send(1);
  while (answer.id() < frame.id()) ASSERT_TRUE(stream->Read(&answer)) << "after " << answer.id();

  const size_t before = wire.BytesToServer;
  send(65'540);
  stream->WritesDone();
  stream->Finish();
  EXPECT_LT(wire.BytesToServer - before, 1000u);
}

}  // namespace
}  // namespace Skelder
