#pragma once

#include <arpa/inet.h>
#include <stdexcept>
#include <string_view>
#include <sys/socket.h>
#include <unistd.h>
#include <vector>

namespace Skelder {

// Clients on this machine that connect to a server and never finish their request.
class SlowClients {
public:
  SlowClients(int port, int count, std::string_view start) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(port));
    for (int i = 0; i < count; i++) {
      _sockets.push_back(socket(AF_INET, SOCK_STREAM, 0));
      if (connect(_sockets.back(), reinterpret_cast<sockaddr*>(&address), sizeof address) != 0)
        throw std::runtime_error("the server can't be reached");
    }
    Send(start);
  }
  ~SlowClients() {
    for (const int each : _sockets) close(each);
  }
  SlowClients(const SlowClients&) = delete;
  void Send(std::string_view more) {
    for (const int each : _sockets) send(each, more.data(), more.size(), MSG_NOSIGNAL);
  }

private:
  std::vector<int> _sockets;
};

}  // namespace Skelder
