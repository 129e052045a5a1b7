#pragma once

#include <list>
#include <mutex>
#include <string>

namespace Skelder {

// The open connections of a server. A new connection ends the oldest one if there are too many, preferably
// one from its own address. So clients that connect and stay silent keep nobody out. Can be used on any
// thread.
class ConnectionLimit {
public:
  explicit ConnectionLimit(size_t most) : _most(most) {}

  void Add(int socket);
  // Must be called before the socket is closed, because its number can be used again after that.
  void Remove(int socket);

private:
  static constexpr size_t MostOfOneAddress = 24;
  struct Open {
    int Socket;
    std::string Address;
  };
  const size_t _most;
  std::mutex _lock;
  std::list<Open> _open;  // the oldest comes first
};

}  // namespace Skelder
