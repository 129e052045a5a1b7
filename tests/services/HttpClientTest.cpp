#include <cstdlib>
#include <gtest/gtest.h>
#include <httplib.h>

#include "Paths.h"
#include "engine/http/HttpClient.h"

namespace Skelder {
namespace {

// A web server that tells what it has received, and where this has moved.
template <class Server>
class Web {
public:
  template <class... Arguments>
  explicit Web(const std::string& protocol, Arguments... arguments) : _server(arguments...) {
    Url = protocol + "://localhost:" + std::to_string(_server.bind_to_any_port("127.0.0.1"));
    const auto tell = [](const httplib::Request& request, httplib::Response& response) {
      response.set_content(
          request.method + " " + request.get_header_value("Content-Type") + " " + request.body, "text/plain");
    };
    _server.Get("/", tell);
    _server.Put("/", tell);
    _server.Get("/moved", [this](const httplib::Request&, httplib::Response& response) {
      response.set_redirect(MovedTo);
    });
    _thread = std::thread([this] { _server.listen_after_bind(); });
  }
  ~Web() {
    _server.stop();
    _thread.join();
  }
  std::string Url, MovedTo;

private:
  Server _server;
  std::thread _thread;
};

TEST(HttpClient, FindsWhatHasMovedButNotOnAnUnsafeWay) {
  const std::string identity = SKELDER_BUILD_DIR "/certificates/services";
  Web<httplib::Server> plain("http");
  Web<httplib::SSLServer> safe("https", (identity + ".crt").c_str(), (identity + ".key").c_str());
  plain.MovedTo = safe.MovedTo = plain.Url + "/";
  const auto accept = [](const Certificate&) { return true; };
  EXPECT_EQ(FetchNow({.Url = plain.Url + "/moved"}).Body, "GET  ");
  EXPECT_EQ(FetchNow({.Url = safe.Url + "/moved", .AcceptsServer = accept}).Body, "GET  ");
  const HttpAnswer refused =
      FetchNow({.Url = safe.Url + "/moved", .OnlyHttps = true, .AcceptsServer = accept});
  EXPECT_TRUE(refused.IsError()) << "anybody on the way could forge it: " << refused.Body;
}

TEST(HttpClient, SendsABodyAsItIsWhateverProxyTheMachineHas) {
  Web<httplib::Server> server("http");
  setenv("http_proxy", "http://127.0.0.1:1", 1);
  const std::string body("a\0b", 3);
  const HttpAnswer answer = FetchNow({.Url = server.Url + "/", .Method = "PUT", .Body = body});
  unsetenv("http_proxy");
  EXPECT_EQ(answer.Body, "PUT application/json " + body) << answer.Error;
}

}  // namespace
}  // namespace Skelder
