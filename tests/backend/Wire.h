#pragma once

#include <atomic>
#include <map>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <set>
#include <stdexcept>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace Skelder {

// A connection to a port of this machine that tests can interrupt while both ends keep running.
class Wire {
public:
  explicit Wire(int target) : _target(target) {
    sockaddr_in address = Loopback(0);
    socklen_t size = sizeof address;
    if (bind(_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(_listener, 16) != 0)
      throw std::runtime_error("no free port");
    getsockname(_listener, reinterpret_cast<sockaddr*>(&address), &size);
    Port = ntohs(address.sin_port);
    _thread = std::thread([this] { Run(); });
  }
  ~Wire() {
    _ends = true;
    _thread.join();
    close(_listener);
  }

  int Port = 0;
  std::atomic<int> Connections = 0;  // since the beginning
  std::atomic<size_t> Open = 0;      // at present
  // While this is true, everything that the server sends is lost, until the connections are cut.
  std::atomic<bool> LosesAnswers = false;
  // While this is true, nothing passes, and neither end learns when the other one closes.
  std::atomic<bool> IsDead = false;
  std::atomic<size_t> BytesLost = 0, BytesToServer = 0;
  // Closes all connections before it returns. New ones work again.
  void Cut() {
    _cut = true;
    while (_cut) std::this_thread::yield();
  }

private:
  static sockaddr_in Loopback(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(port));
    return address;
  }

  void Run() {
    while (!_ends) {
      if (_cut) {
        for (const auto& [from, to] : _pairs) close(from);
        _pairs.clear();
        _servers.clear();
        LosesAnswers = false;
        _cut = false;
      }
      if (IsDead) {
        usleep(1000);
        continue;
      }
      std::vector<pollfd> all{{_listener, POLLIN, 0}};
      for (const auto& [from, to] : _pairs) all.push_back({from, POLLIN, 0});
      poll(all.data(), all.size(), 1);
      if (all[0].revents) Accept();
      for (size_t i = 1; i < all.size(); i++)
        if (all[i].revents && _pairs.contains(all[i].fd)) Forward(all[i].fd);
      Open = _pairs.size() / 2;
    }
    for (const auto& [from, to] : _pairs) close(from);
  }

  void Accept() {
    const int near = accept(_listener, nullptr, nullptr), far = socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address = Loopback(_target);
    if (connect(far, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
      close(near);
      close(far);
      return;
    }
    for (const int end : {near, far}) {
      const int atOnce = 1;  // otherwise each login would take 40 ms longer
      setsockopt(end, IPPROTO_TCP, TCP_NODELAY, &atOnce, sizeof atOnce);
    }
    _pairs[near] = far;
    _pairs[far] = near;
    _servers.insert(far);
    Connections++;
  }

  void Forward(int from) {
    char data[65536];
    const int to = _pairs[from];
    const ssize_t size = recv(from, data, sizeof data, 0);
    if (size > 0 && LosesAnswers && _servers.contains(from)) {
      BytesLost += static_cast<size_t>(size);
      return;
    }
    if (size > 0 && _servers.contains(to)) BytesToServer += static_cast<size_t>(size);
    for (ssize_t sent = 0, part = 0; sent < size; sent += part)
      if ((part = send(to, data + sent, static_cast<size_t>(size - sent), MSG_NOSIGNAL)) <= 0) break;
    if (size > 0) return;
    for (int end : {from, to}) {
      _pairs.erase(end);
      _servers.erase(end);
      close(end);
    }
  }

  const int _target;
  const int _listener = socket(AF_INET, SOCK_STREAM, 0);
  std::map<int, int> _pairs;  // in both directions
  std::set<int> _servers;     // the ends of those pairs that lead to the server
  std::atomic<bool> _ends = false, _cut = false;
  std::thread _thread;
};

}  // namespace Skelder
