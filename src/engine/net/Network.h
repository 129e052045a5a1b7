#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Signal.h"
#include "engine/World.h"
#include "engine/net/Link.h"
#include "engine/net/NetworkIdentity.h"

namespace Skelder {

class Network;
class NetworkBehaviour;
class NetworkClient;
class NetworkServer;
class RemoteCall;

// Messages for one connection, gathered in a step and sent together. Each packet begins with the sender's
// tick, to which the 16-bit ticks inside are near.
class Outbox {
public:
  void Add(Channel channel, std::span<const uint8_t> message, Tick now);
  void SendTo(ILink& link, ILink::PeerId peer);

private:
  std::vector<ByteWriter> _packets[2];
};

// A client as the server sees it. Keep it as Ref<NetworkConnection>.
class NetworkConnection final : public Object {
public:
  // Takes part in the match: it has been given a player, and observes.
  static bool IsReady(const NetworkConnection* connection) {
    return connection && connection->_ready && !connection->_closing;
  }
  bool IsReady() const { return IsReady(this); }
  bool IsOpen() const { return !_closing; }
  // The client that shares this process with the server.
  bool IsLocal() const { return _local; }
  // As the transport measures it, whatever the client says.
  int32_t PingMilliseconds() const { return _pingMilliseconds; }
  // The object through which the client acts now; null before it has one.
  NetworkIdentity* Player() const;

  // All objects that have been its player and are still its own, the current one among them.
  const std::vector<NetworkIdentity*>& Owned() const { return _owned; }

  // Ends it once what has been sent is on its way. Nothing that it sends is read any more.
  void Disconnect();

private:
  friend class NetworkIdentity;
  friend class NetworkServer;
  NetworkServer* _server = nullptr;
  ILink::PeerId _peer = 0;
  bool _local = false;
  bool _ready = false;
  bool _closing = false;
  Ref<NetworkIdentity> _player;
  std::vector<NetworkIdentity*> _owned;
  Outbox _outbox;
  int32_t _pingMilliseconds = 0;
  double _messageBudget = 0;  // how many messages it may still send now
  uint32_t _pingsHeard = 0;   // which of its last 32 pings arrived, the newest in the lowest bit
  uint16_t _newestPing = 0;
};

// A message between a client and the server that belongs to no object:
//
//   struct GameMatchFinishedMsg {
//     static constexpr uint8_t MessageId = 102;   // 100 and above, the same on both sides
//     static constexpr auto Fields = FieldList();
//   };
template <class M>
concept NetworkMessage = HasFields<M> && requires {
  M::MessageId;
};

// The server's side of a world's network.
class NetworkServer {
public:
  // A client that sends more loses its connection. Before it has a player, it may send only
  // little.
  double MessagesPerSecond = 600, MessagesPerSecondUnready = 40;
  // When all places are taken, whoever has stood there longest without a player makes room for a newcomer.
  size_t MostConnections = 200;

  // Life. Without a link it serves only the client of its own world.
  void Start(std::unique_ptr<ILink> link);
  void Stop();
  bool IsActive() const { return _active; }
  // The client of this world is connected to it: a match inside the client.
  bool HasLocalClient() const { return _localConnection != nullptr; }

  // Connections
  Signal<NetworkConnection&> OnConnected, OnDisconnected;
  const std::vector<std::unique_ptr<NetworkConnection>>& Connections() const { return _connections; }

  // Objects. Spawn gives the object its id and lets it start on the server and on all who observe it.
  void Spawn(SceneObject& object);
  // Destroys it everywhere. Destroying a spawned object does the same.
  void Unspawn(SceneObject& object);
  // The object is spawned if it wasn't; from now on the client acts through it and, on its side, it starts as
  // the local player. What was its player before stays its own, and can be given back by another call.
  void SetPlayer(NetworkConnection& connection, SceneObject& object);
  // Asks the object's IObserverPolicy again. Each object is asked once a second anyway.
  void RebuildObservers(NetworkIdentity& identity, bool initialize = false);

  // Messages
  template <NetworkMessage M>
  void Handle(std::function<void(NetworkConnection&, const M&)> handler) {
    _handlers[M::MessageId] = [handler = std::move(handler)](NetworkConnection& from, ByteReader& reader) {
      handler(from, Read<M>(reader));
    };
  }
  template <NetworkMessage M>
  void StopHandling() {
    _handlers.erase(M::MessageId);
  }
  template <NetworkMessage M>
  void Send(NetworkConnection& to, const M& message, Channel channel = Channel::Reliable) {
    ByteWriter& writer = Begin(M::MessageId);
    Write(writer, message);
    SendBytes(to, channel);
  }
  template <NetworkMessage M>
  void SendToAll(const M& message) {
    ByteWriter& writer = Begin(M::MessageId);
    Write(writer, message);
    for (const auto& connection : _connections) SendBytes(*connection, Channel::Reliable);
  }
  // The layer's word for "refused": the client hears it as an error and leaves.
  void SendError(NetworkConnection& to);

private:
  friend class Network;
  friend class NetworkClient;
  friend class NetworkIdentity;
  friend class NetworkBehaviour;
  friend class NetworkConnection;
  friend class RemoteCall;
  explicit NetworkServer(Network& network) : _network(network) {}

  void Receive();
  void RebuildNextObservers();
  void Flush();
  NetworkConnection& Open(ILink::PeerId peer);
  bool MakeRoom();
  void Close(NetworkConnection& connection);
  void TakePacket(NetworkConnection& from, std::span<const uint8_t> packet);
  void TellOffences(double now);
  void TakeMessage(NetworkConnection& from, ByteReader& reader);
  void TakeCommand(NetworkConnection& from, ByteReader& reader);
  void TakePing(NetworkConnection& from, ByteReader& reader);

  void ConnectLocal();
  std::vector<NetworkIdentity*> Spawned() const;
  void MakeReady(NetworkConnection& connection);
  void AddObserver(NetworkIdentity& identity, NetworkConnection& connection);
  void RemoveObserver(NetworkIdentity& identity, NetworkConnection& connection);
  void Show(NetworkIdentity& identity, bool visible);
  void SendSpawn(NetworkIdentity& identity, NetworkConnection& connection);
  void SendRemove(NetworkIdentity& identity, NetworkConnection& connection);
  void SendChanges(NetworkIdentity& identity);
  void Forget(NetworkIdentity& identity);

  ByteWriter& Begin(uint8_t message);
  void SendBytes(NetworkConnection& to, Channel channel);

  Network& _network;
  bool _active = false;
  std::unique_ptr<ILink> _link;
  std::vector<std::unique_ptr<NetworkConnection>> _connections;
  std::vector<std::unique_ptr<NetworkConnection>> _closed;
  std::unordered_map<ILink::PeerId, NetworkConnection*> _byPeer;
  NetworkConnection* _localConnection = nullptr;
  std::vector<Bytes> _fromLocal;
  std::map<uint8_t, std::function<void(NetworkConnection&, ByteReader&)>> _handlers;
  std::vector<NetworkIdentity*> _changed;
  std::vector<NetworkIdentity*>
      _withObjects;  // those that hold state with a codec of its own, asked each step
  NetId _nextId = 1;
  NetId _lastRebuilt = 0;  // the object whose observers were looked for last
  double _budgetedAt = 0;
  int _offences = 0;  // not told yet
  double _offencesToldAt = 0;
  std::string _lastOffence;
};

// The client's side of a world's network.
class NetworkClient {
public:
  // How this client makes its copy of a spawned object, and what it does when the server has removed it.
  struct SpawnHandler {
    std::function<SceneObject*(Vec3 position)> Spawn;
    std::function<void(SceneObject&)> Unspawn;  // none destroys it
  };

  // Life. One that runs is disconnected first. A local one joins the server of its own world, without a link.
  void Connect(std::unique_ptr<ILink> link);
  void ConnectLocal();
  // Tells the server and destroys every object that came from it.
  void Disconnect();
  bool IsActive() const { return _link || _local; }
  bool IsConnected() const { return _connected; }
  Signal<> OnConnected, OnDisconnected;
  Signal<const std::string&> OnError;
  // Whether Network::Seconds is the server's time yet: from its first answered ping on.
  bool IsClockKnown() const { return _local || _isClockKnown; }
  Signal<> OnClockKnown;

  // Objects
  void RegisterSpawnHandler(AssetId asset, SpawnHandler handler) { _spawners[asset] = std::move(handler); }
  void ClearSpawnHandlers() { _spawners.clear(); }
  NetworkIdentity* LocalPlayer() const { return _player.Get(); }

  // The line. All of it reads as good until measured.
  double RoundTripSeconds() const;
  int32_t PingMilliseconds() const;  // the transport's own figure
  // The shares of this client's last messages that arrived, and of the server's answers.
  float QualityOut() const { return _qualityOut; }
  float QualityIn() const { return _qualityIn; }

  // Messages
  template <NetworkMessage M>
  void Handle(std::function<void(const M&)> handler) {
    _handlers[M::MessageId] = [handler = std::move(handler)](ByteReader& reader) {
      handler(Read<M>(reader));
    };
  }
  template <NetworkMessage M>
  void StopHandling() {
    _handlers.erase(M::MessageId);
  }
  template <NetworkMessage M>
  void Send(const M& message, Channel channel = Channel::Reliable) {
    ByteWriter& writer = Begin(M::MessageId);
    Write(writer, message);
    SendBytes(channel);
  }

private:
  friend class Network;
  friend class NetworkServer;
  friend class RemoteCall;
  explicit NetworkClient(Network& network) : _network(network) {}

  void LeaveLocal();
  void Receive();
  void Flush();
  void Closed();
  void TakePacket(std::span<const uint8_t> packet);
  void Leave(const WireError& error);
  void TakeMessage(std::span<const uint8_t> message, Tick now);
  void TakeSpawn(ByteReader& reader);
  void TakeForObject(uint8_t kind, NetworkIdentity& identity, ByteReader& reader);
  void TakePong(ByteReader& reader);
  bool MustWait(NetId id) const;
  void Remove(NetworkIdentity& identity);
  void MarkPlayer(NetworkIdentity& identity);
  void SendPing();
  void MeasureLine();

  ByteWriter& Begin(uint8_t message);
  void SendBytes(Channel channel);

  struct Waiting {
    NetId Id;
    Bytes Message;
    Tick Now;
  };
  struct Ping {
    double SentAt = 0;
    bool Heard = false;     // by the server, as far as is known
    bool Answered = false;  // and its answer arrived
  };

  Network& _network;
  std::unique_ptr<ILink> _link;
  ILink::PeerId _peer = 0;
  bool _local = false;
  bool _connected = false;
  std::map<AssetId, SpawnHandler> _spawners;
  std::map<uint8_t, std::function<void(ByteReader&)>> _handlers;
  Ref<NetworkIdentity> _player;
  Outbox _outbox;
  // For objects that haven't started yet, and in a match inside the client all that the server sends it.
  std::vector<Waiting> _waiting;

  std::array<Ping, 64> _pings;  // the last ones, by number
  uint16_t _nextPing = 0;
  double _nextPingAt = 0;
  double _heardAt = 0;  // the last answer
  double _roundTrip = 0;
  // The clock is taken from the quickest answer of the last seconds.
  double _quickest = 0, _quickestUntil = 0;
  bool _isClockKnown = false;
  float _qualityIn = 1, _qualityOut = 1;
};

// The network of a world, a service of it: the spawned objects, and both sides. Messages come in before each
// fixed step and go out after it.
class Network final : public IWorldService {
public:
  // Made on first use.
  static Network& Of(World& world);
  explicit Network(World& world);
  ~Network() override;

  NetworkServer Server;
  NetworkClient Client;

  // Where links come from: ENet, unless a test puts a simulated network here.
  std::function<std::unique_ptr<ILink>(uint16_t port)> Listen = [](uint16_t port) {
    return ListenOnEnet(port);
  };
  std::function<std::unique_ptr<ILink>(const std::string& host, uint16_t port)> Dial = ConnectByEnet;

  // The object that the server spawned under this id, in this process; null when there is none.
  SceneObject* FindObject(NetId id) const;
  template <class T>
  T* Find(NetId id) const {
    SceneObject* object = FindObject(id);
    return object ? object->Get<T>() : nullptr;
  }
  const std::map<NetId, NetworkIdentity*>& Objects() const { return _objects; }

  // The match's tick, for the ticks that travel; whoever keeps the match's clock sets it.
  std::function<Tick()> Now = [] { return Tick(); };
  // The clock that the server and its clients share, in seconds.
  double Seconds() const { return TheWorld.Time.NetworkSeconds(); }

  World& TheWorld;

private:
  friend class NetworkIdentity;
  friend class NetworkServer;
  friend class NetworkClient;
  void BeforeStep() override;
  void AfterStep() override;

  std::map<NetId, NetworkIdentity*> _objects;
  ByteWriter _writer;
};

}  // namespace Skelder
