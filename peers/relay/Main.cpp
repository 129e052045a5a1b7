// skelder-relay: a bad line between real clients and a real server. See --help.
#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <iostream>
#include <map>
#include <memory>
#include <netdb.h>
#include <poll.h>
#include <random>
#include <stdexcept>
#include <string>
#include <sys/socket.h>
#include <unistd.h>
#include <vector>

#include "engine/Random.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(skelder-relay --listen PORT --to HOST:PORT [options]
Hands datagrams on between any number of clients and one server, late, and not all of them.
  --delay MILLISECONDS    in each direction (default 100)
  --jitter MILLISECONDS   at most so much more, anew for each datagram (default 10)
  --loss PERCENT          in each direction (default 2)
)";

using Time = std::chrono::steady_clock::time_point;
using Milliseconds = std::chrono::duration<double, std::milli>;

volatile std::sig_atomic_t shouldExit = 0;

struct Line {
  double Delay = 100, Jitter = 10, Loss = 2;
};

class Socket {
public:
  Socket() : Number(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0)) {
    if (Number < 0) throw std::runtime_error("no more sockets can be had");
  }
  ~Socket() { close(Number); }
  Socket(const Socket&) = delete;
  const int Number;
};

class Relay {
public:
  Relay(uint16_t port, const sockaddr_in& server, const Line& line) : _server(server), _line(line) {
    sockaddr_in here{.sin_family = AF_INET, .sin_port = htons(port)};
    if (bind(_listener.Number, reinterpret_cast<sockaddr*>(&here), sizeof here) != 0)
      throw std::runtime_error("port " + std::to_string(port) + " can't be had");
  }

  void Run() {
    while (!shouldExit) {
      WaitForNext();
      Time now = std::chrono::steady_clock::now();
      TakeIn(now);
      for (; !_onTheWay.empty() && _onTheWay.begin()->first <= now; _onTheWay.erase(_onTheWay.begin()))
        Deliver(_onTheWay.begin()->second);
      std::erase_if(_clients, [&](const auto& client) { return now - client.second.LastHeard > Silence; });
    }
  }

private:
  static constexpr std::chrono::seconds Silence{60};  // after which a client is forgotten

  using Address = std::pair<in_addr_t, in_port_t>;
  // The server sees each client as a port of this machine.
  struct Client {
    std::unique_ptr<Socket> ToServer = std::make_unique<Socket>();
    Time LastHeard;
  };
  struct Datagram {
    Address Client;
    bool IsForServer;
    std::vector<char> Data;
  };

  void WaitForNext() const {
    std::vector<pollfd> sockets{{_listener.Number, POLLIN, 0}};
    for (const auto& [address, client] : _clients) sockets.push_back({client.ToServer->Number, POLLIN, 0});
    Milliseconds wait(1000);
    if (!_onTheWay.empty()) wait = _onTheWay.begin()->first - std::chrono::steady_clock::now();
    poll(sockets.data(), sockets.size(), std::max(0, static_cast<int>(std::ceil(wait.count()))));
  }

  void TakeIn(Time now) {
    sockaddr_in from;
    while (Receive(_listener, from)) {
      Address address{from.sin_addr.s_addr, from.sin_port};
      _clients[address].LastHeard = now;
      Send({address, true, _received}, now);
    }
    for (auto& [address, client] : _clients)
      while (Receive(*client.ToServer, from)) Send({address, false, _received}, now);
  }

  bool Receive(const Socket& socket, sockaddr_in& from) {
    _received.resize(65536);
    socklen_t size = sizeof from;
    ssize_t count = recvfrom(socket.Number, _received.data(), _received.size(), 0,
                             reinterpret_cast<sockaddr*>(&from), &size);
    _received.resize(std::max<ssize_t>(0, count));
    return count >= 0;
  }

  void Send(Datagram datagram, Time now) {
    if (_random.Value() * 100 < _line.Loss) return;
    Milliseconds way(_line.Delay + _random.Value() * _line.Jitter);
    _onTheWay.emplace(now + std::chrono::duration_cast<Time::duration>(way), std::move(datagram));
  }

  void Deliver(const Datagram& datagram) {
    auto client = _clients.find(datagram.Client);
    if (client == _clients.end()) return;
    sockaddr_in to = _server;
    if (!datagram.IsForServer)
      to = {.sin_family = AF_INET, .sin_port = datagram.Client.second, .sin_addr = {datagram.Client.first}};
    sendto(datagram.IsForServer ? client->second.ToServer->Number : _listener.Number, datagram.Data.data(),
           datagram.Data.size(), 0, reinterpret_cast<sockaddr*>(&to), sizeof to);
  }

  const sockaddr_in _server;
  const Line _line;
  Socket _listener;
  std::map<Address, Client> _clients;
  std::multimap<Time, Datagram> _onTheWay;
  std::vector<char> _received;
  Random _random{std::random_device()()};
};

sockaddr_in Find(const std::string& address) {
  size_t colon = address.find(':');
  if (colon == std::string::npos)
    throw std::runtime_error("expected HOST:PORT instead of \"" + address + "\"");
  const addrinfo wanted{.ai_family = AF_INET, .ai_socktype = SOCK_DGRAM};
  addrinfo* found = nullptr;
  if (getaddrinfo(address.substr(0, colon).c_str(), address.substr(colon + 1).c_str(), &wanted, &found) != 0)
    throw std::runtime_error("nobody knows " + address);
  sockaddr_in server = *reinterpret_cast<sockaddr_in*>(found->ai_addr);
  freeaddrinfo(found);
  return server;
}

void Run(int count, char** arguments) {
  std::string listen, to;
  Line line;
  for (int i = 1; i < count; i += 2) {
    std::string name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--listen") {
      listen = value;
    } else if (name == "--to") {
      to = value;
    } else if (name == "--delay") {
      line.Delay = std::stod(value);
    } else if (name == "--jitter") {
      line.Jitter = std::stod(value);
    } else if (name == "--loss") {
      line.Loss = std::stod(value);
    } else {
      throw std::runtime_error("unknown: " + name);
    }
  }
  if (listen.empty() || to.empty()) throw std::runtime_error("--listen and --to are needed; see --help");
  Relay relay(static_cast<uint16_t>(std::stoi(listen)), Find(to), line);
  std::cout << "From port " << listen << " to " << to << ": " << line.Delay << " to "
            << line.Delay + line.Jitter << " ms and " << line.Loss << " % loss in each direction"
            << std::endl;
  relay.Run();
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  if (count == 2 && std::string(arguments[1]) == "--help") {
    std::cout << Skelder::Help;
    return 0;
  }
  for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { Skelder::shouldExit = 1; });
  try {
    Skelder::Run(count, arguments);
  } catch (const std::exception& problem) {
    std::cerr << "skelder-relay: " << problem.what() << "\n";
    return 1;
  }
}
