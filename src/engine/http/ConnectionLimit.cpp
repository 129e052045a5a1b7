#include "engine/http/ConnectionLimit.h"

#include <algorithm>
#include <netdb.h>
#include <sys/socket.h>
#include <utility>

namespace Skelder {

namespace {

std::string AddressOf(int socket) {
  sockaddr_storage from{};
  socklen_t size = sizeof from;
  char address[64] = "";
  getpeername(socket, reinterpret_cast<sockaddr*>(&from), &size);
  getnameinfo(reinterpret_cast<sockaddr*>(&from), size, address, sizeof address, nullptr, 0, NI_NUMERICHOST);
  return address;
}

}  // namespace

void ConnectionLimit::Add(int socket) {
  const Client added{socket, AddressOf(socket), Clock::now()};
  std::lock_guard guard(_lock);
  // A school or a mobile network can have one address, which leaves half of the places to others.
  const auto isSame = [&](const Client& other) { return other.Address == added.Address; };
  auto oldest = _clients.end();
  if (std::cmp_greater_equal(std::ranges::count_if(_clients, isSame), _most / 2)) {
    oldest = std::ranges::find_if(_clients, isSame);
  } else if (_clients.size() >= _most) {
    oldest = _clients.begin();
  }
  // The thread that serves a client notices the shutdown, and closes the socket.
  if (oldest != _clients.end()) {
    if (added.Since - oldest->Since < _patience) return void(shutdown(socket, SHUT_RDWR));
    shutdown(oldest->Socket, SHUT_RDWR);
    _clients.erase(oldest);
  }
  _clients.push_back(added);
}

void ConnectionLimit::Remove(int socket) {
  std::lock_guard guard(_lock);
  _clients.remove_if([&](const Client& client) { return client.Socket == socket; });
}

}  // namespace Skelder
