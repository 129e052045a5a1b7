#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Skelder {

// Answers GET requests with what lies under their path. One thread serves all connections, each answers one
// request and has a limited time for it, so that slow or silent clients keep nobody waiting.
class HttpServer {
public:
  // The body for a path; none is "404 Not Found". Called on the server's thread.
  using Content = std::function<std::optional<std::string>(const std::string& path)>;

  // Port 0 takes a free one. Throws std::runtime_error when the port can't be had.
  HttpServer(const std::string& address, int port, Content content);
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;

  int Port() const;

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
