#include "HttpServer.h"

#include <cerrno>
#include <chrono>
#include <list>
#include <netdb.h>
#include <poll.h>
#include <string_view>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

#include "engine/CantListen.h"
#include "engine/http/ConnectionLimit.h"

namespace Skelder {

namespace {

using Now = std::chrono::steady_clock;
constexpr auto TimeToAsk = std::chrono::seconds(5);
// Enough to load a configuration over a slow connection
constexpr auto TimeToTake = std::chrono::seconds(60);
constexpr size_t MaxRequestBytes = 8192;
constexpr size_t MaxClients = 256;

std::string Response(const char* status, const std::string& body) {
  return std::string("HTTP/1.1 ") + status +
         "\r\nContent-Type: application/octet-stream\r\nContent-Length: " + std::to_string(body.size()) +
         "\r\nConnection: close\r\n\r\n" + body;
}

int Listen(const std::string& address, int port) {
  addrinfo wanted{}, *found = nullptr;
  wanted.ai_flags = AI_PASSIVE | AI_NUMERICSERV;
  wanted.ai_socktype = SOCK_STREAM;
  if (getaddrinfo(address.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0) return -1;
  int listener = socket(found->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const int yes = 1;
  setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  if (bind(listener, found->ai_addr, found->ai_addrlen) != 0 || listen(listener, 64) != 0) {
    close(listener);
    listener = -1;
  }
  freeaddrinfo(found);
  return listener;
}

int PortOf(int listener) {
  sockaddr_storage address{};
  socklen_t size = sizeof address;
  char port[8] = "";
  getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
  getnameinfo(reinterpret_cast<sockaddr*>(&address), size, nullptr, 0, port, sizeof port, NI_NUMERICSERV);
  return std::atoi(port);
}

}  // namespace

struct HttpServer::Core {
  struct Client {
    ~Client() {
      Limit.Remove(Socket);
      close(Socket);
    }
    ConnectionLimit& Limit;
    int Socket;
    Now::time_point Ends;
    std::string Request{}, Unsent{};
  };

  Core(const std::string& address, int port, Content content)
      : Answer(std::move(content)), Listener(Skelder::Listen(address, port)) {
    if (Listener < 0) throw CantListen(address, port);
    Thread = std::thread([this] { Run(); });
  }
  ~Core() {
    eventfd_write(Ended, 1);
    Thread.join();
    close(Listener);
    close(Ended);
  }

  void Run() {
    while (true) {
      std::vector<pollfd> all{{Ended, POLLIN, 0}, {Listener, POLLIN, 0}};
      for (const Client& client : Clients)
        all.push_back({client.Socket, static_cast<short>(client.Unsent.empty() ? POLLIN : POLLOUT), 0});
      poll(all.data(), all.size(), Clients.empty() ? -1 : 500);
      if (all[0].revents) return;
      size_t at = 2;
      for (auto client = Clients.begin(); client != Clients.end();) {
        const bool isReady = all[at++].revents != 0;
        const bool goesOn = Now::now() < client->Ends && (!isReady || Serve(*client));
        client = goesOn ? std::next(client) : Clients.erase(client);
      }
      if (all[1].revents) Accept();
    }
  }

  void Accept() {
    const int socket = accept4(Listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (socket < 0) {  // this process may have no free file descriptors
      if (errno != EAGAIN && !Clients.empty()) Clients.pop_front();
      return;
    }
    Limit.Add(socket);  // ends an old connection if there are too many
    Clients.emplace_back(Limit, socket, Now::now() + TimeToAsk);
  }

  // Returns false when the connection is finished.
  bool Serve(Client& client) {
    if (client.Unsent.empty()) {
      char bytes[2048];
      const ssize_t size = recv(client.Socket, bytes, sizeof bytes, 0);
      if (size <= 0) return size < 0 && (errno == EAGAIN || errno == EINTR);
      client.Request.append(bytes, static_cast<size_t>(size));
      if (client.Request.find("\r\n\r\n") == std::string::npos)
        return client.Request.size() < MaxRequestBytes;
      client.Unsent = AnswerTo(client.Request);
      client.Ends = Now::now() + TimeToTake;
    }
    const ssize_t sent = send(client.Socket, client.Unsent.data(), client.Unsent.size(), MSG_NOSIGNAL);
    if (sent < 0) return errno == EAGAIN || errno == EINTR;
    client.Unsent.erase(0, static_cast<size_t>(sent));
    return !client.Unsent.empty();
  }

  std::string AnswerTo(std::string_view request) const {
    constexpr std::string_view Method = "GET ";
    if (!request.starts_with(Method)) return Response("405 Method Not Allowed", "");
    request.remove_prefix(Method.size());
    const auto body = Answer(std::string(request.substr(0, request.find_first_of(" ?\r"))));
    return body ? Response("200 OK", *body) : Response("404 Not Found", "");
  }

  const Content Answer;
  const int Listener;
  const int Ended = eventfd(0, EFD_CLOEXEC);
  ConnectionLimit Limit{MaxClients};
  std::list<Client> Clients;  // the oldest comes first
  std::thread Thread;
};

HttpServer::HttpServer(const std::string& address, int port, Content content)
    : _core(std::make_unique<Core>(address, port, std::move(content))) {}
HttpServer::~HttpServer() = default;

int HttpServer::Port() const {
  return PortOf(_core->Listener);
}

}  // namespace Skelder
