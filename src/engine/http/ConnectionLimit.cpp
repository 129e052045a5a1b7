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
  const std::string address = AddressOf(socket);
  std::lock_guard guard(_lock);
  const auto isSame = [&](const Open& other) { return other.Address == address; };
  auto ended = _open.end();
  if (std::cmp_greater_equal(std::ranges::count_if(_open, isSame), MostOfOneAddress)) {
    ended = std::ranges::find_if(_open, isSame);
  } else if (_open.size() >= _most) {
    ended = _open.begin();
  }
  if (ended != _open.end()) {
    shutdown(ended->Socket, SHUT_RDWR);  // the thread that serves it notices the end, and closes it
    _open.erase(ended);
  }
  _open.push_back({socket, address});
}

void ConnectionLimit::Remove(int socket) {
  std::lock_guard guard(_lock);
  _open.remove_if([&](const Open& open) { return open.Socket == socket; });
}

}  // namespace Skelder
