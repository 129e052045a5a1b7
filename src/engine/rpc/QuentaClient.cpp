#include "engine/rpc/QuentaClient.h"

#include <deque>
#include <future>
#include <grpcpp/alarm.h>
#include <mutex>
#include <unordered_map>
#include <utility>

#include "engine/Lifetime.h"
#include "engine/rpc/Frames.h"

namespace Skelder {

using skelder::rpc::Frame;
using skelder::rpc::Players;

namespace {

constexpr double ConnectSeconds = 30;
constexpr double DefaultRequestSeconds = 30;
constexpr int KeepAliveMilliseconds = 10'000;
constexpr int KeepAliveAnswerMilliseconds = 5'000;

std::chrono::system_clock::time_point In(double seconds) {
  return std::chrono::system_clock::now() + std::chrono::microseconds(static_cast<int64_t>(seconds * 1e6));
}

// A stream to a server. It must be created and destroyed on the main thread.
class Stream final : public grpc::ClientBidiReactor<Frame, Frame> {
public:
  // These are called on gRPC's threads.
  struct Events {
    std::function<void(Frame)> Received;
    std::function<void(grpc::Status)> Ended;
  };

  Stream(const std::string& address, const std::string& rootCertificate, Events events)
      : _events(std::move(events)) {
    grpc::SslCredentialsOptions tls;
    tls.pem_root_certs = rootCertificate;
    grpc::ChannelArguments arguments;
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIME_MS, KeepAliveMilliseconds);
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIMEOUT_MS, KeepAliveAnswerMilliseconds);
    arguments.SetInt(GRPC_ARG_HTTP2_MAX_PINGS_WITHOUT_DATA, 0);
    // Without its own pool, a new attempt would have to wait for the pause after the last one.
    arguments.SetInt(GRPC_ARG_USE_LOCAL_SUBCHANNEL_POOL, 1);
    arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
    _stub = Players::NewStub(grpc::CreateCustomChannel(address, grpc::SslCredentials(tls), arguments));
    _stub->async()->Connect(&_context, this);
    AddHold();  // until reading has ended, so that Send can start writing
    StartRead(&_incoming);
    StartCall();
  }
  // gRPC must not destroy a channel on one of its own threads, so wait here for its last event.
  ~Stream() override {
    Cancel();
    _done->get_future().wait();
  }

  void Send(Frame frame) {
    std::lock_guard guard(_lock);
    if (_over) return;
    _outgoing.push_back(std::move(frame));
    if (_outgoing.size() == 1) StartWrite(&_outgoing.front());
  }

  void Cancel() { _context.TryCancel(); }

private:
  void OnReadDone(bool ok) override {
    if (ok) {
      _events.Received(std::exchange(_incoming, {}));
      StartRead(&_incoming);
      return;
    }
    {
      std::lock_guard guard(_lock);
      _over = true;
    }
    RemoveHold();
  }

  void OnWriteDone(bool ok) override {
    std::lock_guard guard(_lock);
    _outgoing.pop_front();
    if (ok && !_over && !_outgoing.empty()) StartWrite(&_outgoing.front());
  }

  void OnDone(const grpc::Status& status) override {
    const auto done = _done;  // lives longer than this object
    _events.Ended(status);
    done->set_value();
  }

  const Events _events;
  std::unique_ptr<Players::Stub> _stub;
  grpc::ClientContext _context;
  const std::shared_ptr<std::promise<void>> _done = std::make_shared<std::promise<void>>();
  Frame _incoming;
  std::mutex _lock;
  std::deque<Frame> _outgoing;
  bool _over = false;
};

}  // namespace

struct QuentaClient::Core {
  struct Waiting {
    std::string Route;
    AnswerCallback Answered;
    ErrorCallback Failed;
    std::unique_ptr<grpc::Alarm> Limit;
  };
  using Requests = std::map<uint64_t, Waiting>;

  Core(QuentaClient& client, MainThreadDispatcher& dispatcher, std::string rootCertificate)
      : Client(client), RootCertificate(std::move(rootCertificate)), Mail(dispatcher) {}
  void Connect(const std::string& address) {
    Abandon();
    State = QuentaClientState::Connecting;
    auto tell = [this, mail = Mail.GetAddress(), number = ++Number](auto event) {
      mail.Post([this, number, event = std::move(event)] {
        if (Current && Number == number) event();
      });
    };
    Current = std::make_unique<Stream>(
        address, RootCertificate,
        Stream::Events{
            .Received = [this,
                         tell](Frame frame) { tell([this, frame = std::move(frame)] { OnFrame(frame); }); },
            .Ended = [this, tell](grpc::Status status) { tell([this, status] { OnEnded(status); }); }});
    ConnectLimit = LimitOf(ConnectSeconds, [this, number = Number] {
      if (Number == number && State == QuentaClientState::Connecting) Current->Cancel();
    });
  }

  // Leaves the present connection. Nothing more is heard from it, except that its requests fail.
  void Abandon() {
    if (!Current) return;
    Current = nullptr;
    Mail.Post([requests = std::make_shared<Requests>(std::exchange(Pending, {}))] {
      Fail(*requests, "The connection was replaced by a new one");
    });
  }

  // Calls `late` on the main thread, unless the alarm was destroyed by then.
  std::unique_ptr<grpc::Alarm> LimitOf(double seconds, std::function<void()> late) {
    auto limit = std::make_unique<grpc::Alarm>();
    limit->Set(In(seconds), [mail = Mail.GetAddress(), late = std::move(late)](bool due) {
      if (due) mail.Post(late);
    });
    return limit;
  }

  void OnFrame(const Frame& frame) {
    if (State == QuentaClientState::Connecting) {
      State = QuentaClientState::Connected;
      Client.NetWorkStateChangedEvent(QuentaNetWorkState::Connected);
    } else if (frame.id() == 0) {
      auto handlers = Pushes.find(frame.route());
      if (handlers != Pushes.end()) (*std::shared_ptr(handlers->second))(frame.payload());
    } else if (auto found = Pending.find(frame.id()); found != Pending.end()) {
      Waiting request = std::move(found->second);
      Pending.erase(found);
      Finish(request, frame);
    }
  }

  static void Finish(Waiting& request, const Frame& frame) {
    if (frame.has_failure()) {
      const auto& failure = frame.failure();
      request.Failed(
          {failure.code(), failure.message(), {failure.metadata().begin(), failure.metadata().end()}});
    } else if (!request.Answered(frame.payload())) {
      request.Failed({"YQV-LIB-INT", "The answer of " + request.Route + " can't be read", {}});
    }
  }

  void OnEnded(const grpc::Status& status) {
    const bool wasConnecting = State == QuentaClientState::Connecting;
    const bool wasKicked = State == QuentaClientState::Connected && status.error_code() == grpc::ABORTED;
    if (wasConnecting) LogWarning("Can't connect to the backend: " + status.error_message());

    const auto mail = Mail.GetAddress();
    const int ended = Number;
    State = QuentaClientState::Disconnecting;
    Requests requests = std::exchange(Pending, {});
    Fail(requests, "The connection was lost");
    // One of the requests has destroyed the client or started a new connection
    if (!mail.IsOpen() || Number != ended) return;

    Current = nullptr;
    State = QuentaClientState::Inited;
    Client.NetWorkStateChangedEvent(wasConnecting ? QuentaNetWorkState::FailToConnect
                                    : wasKicked   ? QuentaNetWorkState::Kicked
                                                  : QuentaNetWorkState::Disconnected);
  }

  static void Fail(Requests& requests, const std::string& why) {
    for (auto& [id, request] : requests) Guarded([&] { request.Failed({"YQV-500", why, {}}); });
  }

  void Request(std::string route, std::string payload, double timeout, AnswerCallback answered,
               ErrorCallback failed) {
    if (State != QuentaClientState::Connected) {
      Mail.Post([route = std::move(route), failed = std::move(failed)] {
        failed({"YQV-500", "Not connected: " + route + " was not sent", {}});
      });
      return;
    }
    const uint64_t id = ++LastId;
    Pending[id] = {route, std::move(answered), std::move(failed),
                   LimitOf(timeout < 0 ? DefaultRequestSeconds : timeout, [this, id] { OnTimeOut(id); })};

    Frame frame;
    frame.set_id(id);
    frame.set_route(std::move(route));
    frame.set_payload(std::move(payload));
    Current->Send(std::move(frame));
  }

  void OnTimeOut(uint64_t id) {
    auto found = Pending.find(id);
    if (found == Pending.end()) return;
    Waiting request = std::move(found->second);
    Pending.erase(found);
    request.Failed({"YQV-504", request.Route + " was not answered in time", {}});
  }

  QuentaClient& Client;
  const std::string RootCertificate;
  QuentaClientState State = QuentaClientState::Inited;
  std::unique_ptr<Stream> Current;
  std::unique_ptr<grpc::Alarm> ConnectLimit;
  int Number = 0;  // the number of the present connection
  Requests Pending;
  uint64_t LastId = 0;
  std::unordered_map<std::string, std::shared_ptr<Signal<std::string_view>>> Pushes;
  Mailbox Mail;  // must be last, so that it is destroyed first
};

QuentaClient::QuentaClient(MainThreadDispatcher& dispatcher, std::string rootCertificate)
    : _core(std::make_unique<Core>(*this, dispatcher, std::move(rootCertificate))) {}

QuentaClient::~QuentaClient() = default;

QuentaClientState QuentaClient::State() const {
  return _core->State;
}
int QuentaClient::ConnectionNumber() const {
  return _core->Number;
}

void QuentaClient::Connect(const std::string& host, int port) {
  _core->Connect(ToAddress(host, port));
}

void QuentaClient::Disconnect() {
  if (!_core->Current || _core->State == QuentaClientState::Disconnecting) return;
  _core->State = QuentaClientState::Disconnecting;
  _core->Current->Cancel();
}

void QuentaClient::Request(std::string route, std::string payload, double timeout, AnswerCallback answered,
                           ErrorCallback failed) {
  _core->Request(std::move(route), std::move(payload), timeout, std::move(answered), std::move(failed));
}

Connection QuentaClient::OnRoute(const std::string& route, PushCallback handler) {
  auto& handlers = _core->Pushes[route];
  if (!handlers) handlers = std::make_shared<Signal<std::string_view>>();
  return handlers->Connect(std::move(handler));
}

void QuentaClient::OffRoute(const std::string& route) {
  auto found = _core->Pushes.find(route);
  if (found == _core->Pushes.end()) return;
  found->second->Clear();
  _core->Pushes.erase(found);
}

}  // namespace Skelder
