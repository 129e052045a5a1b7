#include "engine/net/DatagramRelay.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <map>
#include <mutex>
#include <netdb.h>
#include <poll.h>
#include <random>
#include <stdexcept>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

#include "engine/Random.h"

namespace Skelder {

namespace {

using Time = std::chrono::steady_clock::time_point;
using Milliseconds = std::chrono::duration<double, std::milli>;

constexpr std::chrono::seconds Silence{60};  // a client that sends nothing for this long is forgotten

class Socket {
public:
  Socket() : Number(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0)) {
    if (Number < 0) throw std::runtime_error("no more sockets can be had");
  }
  ~Socket() { close(Number); }
  Socket(const Socket&) = delete;
  const int Number;
};

sockaddr_in Find(const HostAndPort& server) {
  const addrinfo wanted{.ai_family = AF_INET, .ai_socktype = SOCK_DGRAM};
  addrinfo* found = nullptr;
  if (getaddrinfo(server.Host.c_str(), nullptr, &wanted, &found) != 0)
    throw std::runtime_error("nobody knows " + server.Host);
  sockaddr_in address = *reinterpret_cast<sockaddr_in*>(found->ai_addr);
  freeaddrinfo(found);
  address.sin_port = htons(server.Port);
  return address;
}

}  // namespace

class DatagramRelay::Thread {
public:
  explicit Thread(const Setup& setup) : _server(Find(setup.Server)), _line(setup.Line) {
    sockaddr_in here{.sin_family = AF_INET,
                     .sin_port = htons(setup.Port),
                     .sin_addr = {htonl(setup.IsOpenToOthers ? INADDR_ANY : INADDR_LOOPBACK)}};
    socklen_t size = sizeof here;
    auto* address = reinterpret_cast<sockaddr*>(&here);
    if (bind(_listener.Number, address, size) != 0 || getsockname(_listener.Number, address, &size) != 0)
      throw std::runtime_error("port " + std::to_string(setup.Port) + " can't be had");
    Port = ntohs(here.sin_port);
    _wake = eventfd(0, EFD_NONBLOCK);
    _thread = std::thread([this] { Run(); });
  }
  ~Thread() {
    _isEnding = true;
    eventfd_write(_wake, 1);
    _thread.join();
    close(_wake);
  }

  void SetLine(const Line& line) {
    std::lock_guard lock(_lock);
    _line = line;
  }

  uint16_t Port = 0;

private:
  using Address = std::pair<in_addr_t, in_port_t>;
  // For the server, each client is a port of this machine.
  struct Client {
    std::unique_ptr<Socket> ToServer = std::make_unique<Socket>();
    Time LastHeard;
  };
  struct Datagram {
    Address Client;
    bool IsForServer;
    std::vector<char> Data;
  };

  void Run() {
    while (!_isEnding) {
      WaitForNext();
      const Time now = std::chrono::steady_clock::now();
      TakeIn(now);
      DeliverUntil(now);
      std::erase_if(_clients, [&](const auto& client) { return now - client.second.LastHeard > Silence; });
    }
    TakeIn(std::chrono::steady_clock::now());
    DeliverUntil(Time::max());
  }

  void WaitForNext() const {
    std::vector<pollfd> sockets{{_wake, POLLIN, 0}, {_listener.Number, POLLIN, 0}};
    for (const auto& [address, client] : _clients) sockets.push_back({client.ToServer->Number, POLLIN, 0});
    Milliseconds wait(1000);
    if (!_onTheWay.empty())
      wait = std::min<Milliseconds>(wait, _onTheWay.begin()->first - std::chrono::steady_clock::now());
    poll(sockets.data(), sockets.size(), std::max(0, static_cast<int>(std::ceil(wait.count()))));
  }

  void TakeIn(Time now) {
    const Line line = [&] {
      std::lock_guard lock(_lock);
      return _line;
    }();
    sockaddr_in from;
    while (Receive(_listener, from)) {
      const Address address{from.sin_addr.s_addr, from.sin_port};
      _clients[address].LastHeard = now;
      Send({address, true, _received}, line.ToServer, now);
    }
    for (auto& [address, client] : _clients)
      while (Receive(*client.ToServer, from)) Send({address, false, _received}, line.ToClients, now);
  }

  bool Receive(const Socket& socket, sockaddr_in& from) {
    constexpr size_t largest = 65536;
    _received.resize(largest);
    socklen_t size = sizeof from;
    const ssize_t count = recvfrom(socket.Number, _received.data(), _received.size(), 0,
                                   reinterpret_cast<sockaddr*>(&from), &size);
    _received.resize(static_cast<size_t>(std::max<ssize_t>(0, count)));
    return count >= 0;
  }

  void Send(Datagram datagram, const Way& way, Time now) {
    if (datagram.Data.size() > way.MostBytes || _random.Value() * 100 < way.LossPercent) return;
    const Milliseconds late(way.DelayMilliseconds + _random.Value() * way.JitterMilliseconds);
    _onTheWay.emplace(now + std::chrono::duration_cast<Time::duration>(late), std::move(datagram));
  }

  void DeliverUntil(Time now) {
    for (; !_onTheWay.empty() && _onTheWay.begin()->first <= now; _onTheWay.erase(_onTheWay.begin()))
      Deliver(_onTheWay.begin()->second);
  }

  void Deliver(const Datagram& datagram) {
    const auto client = _clients.find(datagram.Client);
    if (client == _clients.end()) return;
    sockaddr_in to = _server;
    if (!datagram.IsForServer)
      to = {.sin_family = AF_INET, .sin_port = datagram.Client.second, .sin_addr = {datagram.Client.first}};
    sendto(datagram.IsForServer ? client->second.ToServer->Number : _listener.Number, datagram.Data.data(),
           datagram.Data.size(), 0, reinterpret_cast<sockaddr*>(&to), sizeof to);
  }

  const sockaddr_in _server;
  Socket _listener;
  std::map<Address, Client> _clients;
  std::multimap<Time, Datagram> _onTheWay;
  std::vector<char> _received;
  Random _random{std::random_device()()};

  // Used by both threads.
  int _wake = -1;
  std::atomic<bool> _isEnding = false;
  std::mutex _lock;
  Line _line;
  std::thread _thread;
};

DatagramRelay::DatagramRelay(const Setup& setup) : _thread(std::make_unique<Thread>(setup)) {}
DatagramRelay::~DatagramRelay() = default;

uint16_t DatagramRelay::Port() const {
  return _thread->Port;
}
void DatagramRelay::SetLine(const Line& line) {
  _thread->SetLine(line);
}

}  // namespace Skelder
