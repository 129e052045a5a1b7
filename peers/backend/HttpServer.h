#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Skelder {

// A small HTTP server for GET requests. One thread serves all connections. Each connection answers one
// request and has a time limit, so slow clients don't delay others.
class HttpServer {
public:
  // Returns the body for a path, or nothing for "404 Not Found". Called on the server's thread.
  using Content = std::function<std::optional<std::string>(const std::string& path)>;

  // Port 0 uses any free port. Throws std::runtime_error if the port can't be opened.
  HttpServer(const std::string& address, int port, Content content);
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;

  int Port() const;

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
