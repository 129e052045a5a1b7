#include "engine/rpc/QuentaServer.h"

#include <algorithm>
#include <chrono>
#include <deque>
#include <grpcpp/alarm.h>
#include <grpcpp/grpcpp.h>
#include <mutex>
#include <stdexcept>
#include <unordered_map>

#include "connection.grpc.pb.h"
#include "engine/Log.h"

namespace Skelder {

using skelder::rpc::Cluster;
using skelder::rpc::Frame;
using skelder::rpc::Players;
using Peer = IQuentaService::Peer;

namespace {

constexpr int MaxRequestBytes = 64 * 1024;
// A peer that asks and never reads is not served further until it does.
constexpr size_t MaxUnsentFrames = 64;

// Far more than any player's device asks. Whoever asks faster is read no faster, so that others aren't kept
// waiting.
class RequestLimit {
public:
  using Time = std::chrono::steady_clock::time_point;
  // When the next request may be read.
  Time Count(Time now) {
    _free = std::max(_free, now - Burst * Each) + Each;
    return _free;
  }

private:
  static constexpr auto Each = std::chrono::milliseconds(2);
  static constexpr int Burst = 100;
  Time _free;
};

Frame ToFrame(uint64_t id, IQuentaService::Result result) {
  Frame frame;
  frame.set_id(id);
  if (auto* payload = std::get_if<std::string>(&result)) {
    frame.set_payload(std::move(*payload));
  } else {
    const auto& error = std::get<QuentaError>(result);
    frame.mutable_failure()->set_code(error.Code);
    frame.mutable_failure()->set_message(error.Msg);
    frame.mutable_failure()->mutable_metadata()->insert(error.Metadata.begin(), error.Metadata.end());
  }
  return frame;
}

// When a handler throws, only its caller goes without an answer.
template <class F>
IQuentaService::Result Shielded(const std::string& route, F&& answer) {
  try {
    return answer();
  } catch (const std::exception& exception) {
    LogError("The answer to " + route + " failed: " + exception.what());
    return QuentaError{"YQV-500", "The server failed to answer", {}};
  }
}

}  // namespace

struct QuentaServer::Core {
  class Session final : public grpc::ServerBidiReactor<Frame, Frame> {
  public:
    explicit Session(Core& core) : _core(core) {
      {
        std::lock_guard guard(_core.Lock);
        _peer = ++_core.LastPeer;
        _core.Sessions[_peer] = this;
      }
      Send({});  // the greeting
      StartRead(&_incoming);
    }

    void Send(Frame frame) {
      std::lock_guard guard(_lock);
      Write(std::move(frame));
    }

    // A push that the peer's own request causes comes after the answer.
    void Push(Frame frame) {
      std::lock_guard guard(_lock);
      if (_answering) {
        _pushes.push_back(std::move(frame));
      } else {
        Write(std::move(frame));
      }
    }

    // Once what is being written is out.
    void End(grpc::Status status) {
      std::lock_guard guard(_lock);
      if (_ending) return;
      _ending = true;
      _status = std::move(status);
      if (_outgoing.empty() && !_pauses) Finish(_status);
    }

  private:
    // With the lock held.
    void Write(Frame frame) {
      if (_ending) return;
      _outgoing.push_back(std::move(frame));
      if (_outgoing.size() == 1) StartWrite(&_outgoing.front());
    }

    void Answer() {
      {
        std::lock_guard guard(_lock);
        _answering = true;
      }
      Frame answer = ToFrame(_incoming.id(), Shielded(_incoming.route(), [&] {
                               return _core.Service.Answer(_peer, _incoming.route(), _incoming.payload());
                             }));
      std::lock_guard guard(_lock);
      _answering = false;
      Write(std::move(answer));
      for (Frame& push : std::exchange(_pushes, {})) Write(std::move(push));
    }

    void Read() {
      const auto now = std::chrono::steady_clock::now();
      const auto wait = _limit.Count(now) - now;
      if (wait <= wait.zero()) return StartRead(&_incoming);
      {
        std::lock_guard guard(_lock);
        _pauses = true;
      }
      _pause.Set(std::chrono::system_clock::now() + std::max<std::chrono::nanoseconds>(wait, MinPause),
                 [this](bool) { OnPauseDone(); });
    }

    // gRPC knows nothing of the pause and would let go of this object meanwhile, so that an end waits for it.
    void OnPauseDone() {
      {
        std::lock_guard guard(_lock);
        _pauses = false;
        if (_ending) {
          if (_outgoing.empty()) Finish(_status);
          return;
        }
      }
      StartRead(&_incoming);
    }

    void OnReadDone(bool ok) override {
      if (!ok) return End(grpc::Status::OK);
      if (_incoming.id() != 0) Answer();
      {
        std::lock_guard guard(_lock);
        _readWaits = _outgoing.size() >= MaxUnsentFrames;
        if (_readWaits) return;
      }
      Read();
    }

    void OnWriteDone(bool ok) override {
      bool read = false;
      {
        std::lock_guard guard(_lock);
        _outgoing.pop_front();
        if (!ok || _ending) _outgoing.clear();
        if (!_outgoing.empty()) {
          StartWrite(&_outgoing.front());
        } else if (_ending && !_pauses) {
          Finish(_status);
        }
        read = _readWaits && _outgoing.size() < MaxUnsentFrames;
        if (read) _readWaits = false;
      }
      if (read) Read();
    }

    void OnDone() override {
      {
        std::lock_guard guard(_core.Lock);
        _core.Sessions.erase(_peer);
      }
      { std::lock_guard guard(_lock); }  // whoever ended it has left End
      Guarded([&] { _core.Service.OnDisconnected(_peer); });
      delete this;
    }

    Core& _core;
    Peer _peer = 0;
    Frame _incoming;
    std::mutex _lock;
    std::deque<Frame> _outgoing;
    std::vector<Frame> _pushes;  // wait for the answer that is being made
    bool _answering = false;
    bool _readWaits = false;
    static constexpr auto MinPause = std::chrono::milliseconds(10);  // alarms cost more than reads
    RequestLimit _limit;
    grpc::Alarm _pause;
    bool _pauses = false;
    bool _ending = false;
    grpc::Status _status;
  };

  struct PlayersService final : Players::CallbackService {
    explicit PlayersService(Core& core) : Owner(core) {}
    grpc::ServerBidiReactor<Frame, Frame>* Connect(grpc::CallbackServerContext*) override {
      return new Session(Owner);
    }
    Core& Owner;
  };

  struct ClusterService final : Cluster::CallbackService {
    explicit ClusterService(Core& core) : Owner(core) {}
    grpc::ServerUnaryReactor* Call(grpc::CallbackServerContext* context, const Frame* call,
                                   Frame* answer) override {
      *answer = ToFrame(call->id(), Shielded(call->route(), [&] {
                          return Owner.Service.AnswerCluster(call->id(), call->route(), call->payload());
                        }));
      auto* reactor = context->DefaultReactor();
      reactor->Finish(grpc::Status::OK);
      return reactor;
    }
    Core& Owner;
  };

  Core(IQuentaService& service, const Setup& setup) : Service(service), ForPlayers(*this), ForCluster(*this) {
    grpc::SslServerCredentialsOptions tls;
    tls.pem_key_cert_pairs.push_back({setup.Key, setup.Certificate});
    PlayersServer =
        Listen(ForPlayers, setup.Address, setup.Port, grpc::SslServerCredentials(tls), PlayersPort);
    ClusterServer = Listen(ForCluster, setup.ClusterAddress, setup.ClusterPort,
                           grpc::InsecureServerCredentials(), ClusterPort);
  }

  static std::unique_ptr<grpc::Server> Listen(grpc::Service& service, const std::string& host, int port,
                                              std::shared_ptr<grpc::ServerCredentials> credentials,
                                              int& taken) {
    const std::string address = host + ":" + std::to_string(port);
    grpc::ServerBuilder builder;
    builder.SetMaxReceiveMessageSize(MaxRequestBytes);
    builder.AddChannelArgument(GRPC_ARG_ALLOW_REUSEPORT, 0);
    builder.AddChannelArgument(GRPC_ARG_HTTP2_MIN_RECV_PING_INTERVAL_WITHOUT_DATA_MS, 5'000);
    builder.AddChannelArgument(GRPC_ARG_KEEPALIVE_TIME_MS, 30'000);
    builder.AddChannelArgument(GRPC_ARG_KEEPALIVE_TIMEOUT_MS, 10'000);
    builder.AddListeningPort(address, std::move(credentials), &taken);
    builder.RegisterService(&service);
    auto server = builder.BuildAndStart();
    if (!server || taken == 0) throw std::runtime_error("Can't listen on " + address + ": is it in use?");
    return server;
  }

  ~Core() {
    for (auto* server : {PlayersServer.get(), ClusterServer.get()}) {
      if (!server) continue;
      server->Shutdown(std::chrono::system_clock::now());
      server->Wait();
    }
  }

  IQuentaService& Service;
  PlayersService ForPlayers;
  ClusterService ForCluster;
  int PlayersPort = 0;
  int ClusterPort = 0;
  std::mutex Lock;
  Peer LastPeer = 0;
  std::unordered_map<Peer, Session*> Sessions;
  std::unique_ptr<grpc::Server> PlayersServer;
  std::unique_ptr<grpc::Server> ClusterServer;
};

QuentaServer::QuentaServer(IQuentaService& service, const Setup& setup)
    : _core(std::make_unique<Core>(service, setup)) {}
QuentaServer::~QuentaServer() = default;

int QuentaServer::Port() const {
  return _core->PlayersPort;
}
int QuentaServer::ClusterPort() const {
  return _core->ClusterPort;
}

void QuentaServer::Push(Peer peer, const std::string& route, std::string payload) {
  Frame frame;
  frame.set_route(route);
  frame.set_payload(std::move(payload));
  std::lock_guard guard(_core->Lock);
  if (auto found = _core->Sessions.find(peer); found != _core->Sessions.end())
    found->second->Push(std::move(frame));
}

void QuentaServer::Kick(Peer peer) {
  std::lock_guard guard(_core->Lock);
  if (auto found = _core->Sessions.find(peer); found != _core->Sessions.end())
    found->second->End(grpc::Status(grpc::ABORTED, "kicked"));
}

}  // namespace Skelder
