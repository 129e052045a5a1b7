#include <algorithm>

#include "engine/Numbers.h"
#include "engine/Random.h"
#include "engine/net/Network.h"
#include "engine/net/NetworkBehaviour.h"
#include "engine/net/NetworkMessages.h"

namespace Skelder {

namespace {
// A client whose connection was interrupted can send the messages of this many seconds at once.
constexpr double BudgetSeconds = 2;

template <class T>
bool Contains(const std::vector<T*>& list, const T* item) {
  return std::find(list.begin(), list.end(), item) != list.end();
}
}  // namespace

NetworkIdentity* NetworkConnection::Player() const {
  return _player.Get();
}
void NetworkConnection::Disconnect() {
  if (!_closing) _server->Close(*this);
}

// Life

void NetworkServer::Start(std::unique_ptr<ILink> link) {
  Stop();
  _active = true;
  _link = std::move(link);
  _network.TheWorld.Time.NetworkOffset = 0;
  _budgetedAt = _network.TheWorld.Time.RealSeconds();
}

void NetworkServer::Stop() {
  if (!_active) return;
  Flush();
  _network.Client.LeaveLocal();
  while (!_connections.empty()) Close(*_connections.back());
  _active = false;
  for (auto& [id, identity] : _network._objects) identity->_network = nullptr;
  _network._objects.clear();
  _changed.clear();
  _withObjects.clear();
  _rebuilds = {};
  _byPeer.clear();
  _link.reset();
}

// Connections

NetworkConnection& NetworkServer::Open(ILink::PeerId peer) {
  auto connection = std::make_unique<NetworkConnection>();
  connection->_server = this;
  connection->_peer = peer;
  connection->_messageBudget = MessagesPerSecondUnready * BudgetSeconds;
  _connections.push_back(std::move(connection));
  return *_connections.back();
}

bool NetworkServer::MakeRoom() {
  if (_connections.size() < MostConnections) return true;
  for (const auto& connection : _connections) {
    if (connection->_ready || connection->_local) continue;
    Close(*connection);
    return true;
  }
  return false;
}

void NetworkServer::Close(NetworkConnection& connection) {
  if (connection._closing) return;
  connection._closing = true;
  for (auto& [id, identity] : _network._objects) std::erase(identity->_observers, &connection);
  auto place = std::find_if(_connections.begin(), _connections.end(),
                            [&](const auto& other) { return other.get() == &connection; });
  // Code of this step may still use the connection.
  _closed.push_back(std::move(*place));
  _connections.erase(place);
  if (connection._local) {
    _localConnection = nullptr;
    _fromLocal.clear();
  } else if (_byPeer.erase(connection._peer) && _link) {
    connection._outbox.SendTo(*_link, connection._peer);
    _link->Close(connection._peer);
  }
  OnDisconnected(connection);
}

void NetworkServer::ConnectLocal() {
  NetworkConnection& connection = Open(0);
  connection._local = true;
  _localConnection = &connection;
  for (NetworkIdentity* identity : Spawned()) identity->StartClient();
  OnConnected(connection);
}

// Receiving

void NetworkServer::Receive() {
  if (!_active) return;
  double now = _network.TheWorld.Time.RealSeconds();
  double passed = std::max(0.0, now - std::exchange(_budgetedAt, now));
  for (const auto& connection : _connections) {
    double perSecond = connection->_ready ? MessagesPerSecond : MessagesPerSecondUnready;
    connection->_messageBudget =
        std::min(connection->_messageBudget + perSecond * passed, perSecond * BudgetSeconds);
  }
  TellOffences(now);

  for (const Bytes& message : std::exchange(_fromLocal, {})) {
    if (!_localConnection) break;
    ByteReader reader(message, _network.Now());
    Guarded([&] { TakeMessage(*_localConnection, reader); });
  }

  ILink::Event event;
  while (_link && _link->Poll(event)) {
    auto found = _byPeer.find(event.Peer);
    NetworkConnection* connection = found == _byPeer.end() ? nullptr : found->second;
    if (event.What == ILink::Event::Kind::Opened) {
      if (!MakeRoom()) {
        _link->Close(event.Peer);
        continue;
      }
      NetworkConnection& opened = Open(event.Peer);
      _byPeer[event.Peer] = &opened;
      OnConnected(opened);
    } else if (connection && event.What == ILink::Event::Kind::Closed) {
      Close(*connection);
    } else if (connection) {
      connection->_pingMilliseconds = event.PingMilliseconds;
      TakePacket(*connection, event.Data);
    }
  }
}

void NetworkServer::TakePacket(NetworkConnection& from, std::span<const uint8_t> packet) {
  try {
    ByteReader reader(packet);
    reader.Int32();
    while (!reader.AtEnd() && !from._closing) {
      from._messageBudget--;
      if (from._messageBudget < 0) throw WireError("more messages than a client may send");
      ByteReader message(reader.Take(reader.PackedUnsigned()), _network.Now());
      GuardedButForWireErrors([&] { TakeMessage(from, message); });
    }
  } catch (const WireError& error) {
    _offences++;
    _lastOffence = error.what();
    from.Disconnect();
  }
}

// Logs at most one line per second.
void NetworkServer::TellOffences(double now) {
  if (_offences == 0 || now < _offencesToldAt + 1) return;
  LogWarning(std::to_string(std::exchange(_offences, 0)) +
             " clients were disconnected for what they sent, at last " + _lastOffence);
  _offencesToldAt = now;
}

void NetworkServer::TakeMessage(NetworkConnection& from, ByteReader& reader) {
  uint8_t kind = reader.Byte();
  if (kind == NetworkMessageId::Command) return TakeCommand(from, reader);
  if (kind == NetworkMessageId::Ping) return TakePing(from, reader);
  auto handler = _handlers.find(kind);
  if (handler == _handlers.end()) throw WireError("unknown message " + std::to_string(kind));
  auto handle = handler->second;  // copy it, because the handler can replace itself
  handle(from, reader);
}

void NetworkServer::TakeCommand(NetworkConnection& from, ByteReader& reader) {
  NetId id = reader.PackedUnsigned();
  auto found = _network._objects.find(id);
  // The object may have been destroyed or given to another client while the command was on its way.
  if (found != _network._objects.end() && found->second->Connection() == &from)
    found->second->TakeCall(reader, true);
}

void NetworkServer::TakePing(NetworkConnection& from, ByteReader& reader) {
  uint16_t number = reader.UInt16();
  auto ahead = static_cast<int16_t>(number - from._newestPing);
  if (ahead > 0) {
    from._pingsHeard = ahead >= 32 ? 0 : from._pingsHeard << ahead;
    from._newestPing = number;
    ahead = 0;
  }
  if (ahead > -32) from._pingsHeard |= 1u << -ahead;
  ByteWriter& writer = Begin(NetworkMessageId::Pong);
  writer.UInt16(from._newestPing);
  writer.UInt16(number);
  writer.Double(_network.Seconds());
  writer.PackedUnsigned(from._pingsHeard);
  SendBytes(from, Channel::Unreliable);
}

// Sending

ByteWriter& NetworkServer::Begin(uint8_t message) {
  ByteWriter& writer = _network._writer;
  writer.Clear();
  writer.Now = _network.Now();
  writer.Byte(message);
  return writer;
}

void NetworkServer::SendBytes(NetworkConnection& to, Channel channel) {
  const ByteWriter& writer = _network._writer;
  if (to._closing) return;
  if (to._local) {
    _network.Client._waiting.push_back({0, writer.Data(), writer.Now});
  } else {
    to._outbox.Add(channel, writer.Data(), writer.Now);
  }
}

void NetworkServer::SendError(NetworkConnection& to) {
  Begin(NetworkMessageId::Refused);
  SendBytes(to, Channel::Reliable);
}

void NetworkServer::Flush() {
  if (!_active) return;
  for (NetworkIdentity* identity : _withObjects)
    if (!identity->_changed && identity->HasChanges()) {
      identity->_changed = true;
      _changed.push_back(identity);
    }
  for (NetworkIdentity* identity : std::exchange(_changed, {})) SendChanges(*identity);
  if (_link) {
    for (const auto& connection : _connections)
      if (!connection->_local) connection->_outbox.SendTo(*_link, connection->_peer);
    _link->Flush();
  }
}

// Objects

std::vector<NetworkIdentity*> NetworkServer::Spawned() const {
  std::vector<NetworkIdentity*> spawned;
  spawned.reserve(_network._objects.size());
  for (auto& [id, identity] : _network._objects) spawned.push_back(identity);
  return spawned;
}

namespace {
// An arena's objects are spawned together, so their updates are spread. But some with successive ids, which
// are also close together in memory, are updated on the same step, because that is faster.
uint32_t RebuildGroup(const NetworkIdentity& identity) {
  return identity.Id() / 16;
}
uint32_t StepsUntilRebuild(const NetworkIdentity& identity) {
  constexpr float stepsPerSecond = 60;
  const auto* policy = identity.GetObject().Get<IObserverPolicy>();
  const float seconds =
      (policy ? policy->RebuildInterval() : 1) * Random(RebuildGroup(identity)).Range(0.9f, 1.1f);
  return std::max(1u, RoundHalfEven<uint32_t>(seconds * stepsPerSecond));
}
}  // namespace

void NetworkServer::Spawn(SceneObject& object) {
  auto* identity = object.Get<NetworkIdentity>();
  if (!identity) throw std::logic_error(object.Name + " can't be spawned: it has no NetworkIdentity");
  if (!_active) throw std::logic_error(object.Name + " can't be spawned: this process serves no match");
  if (identity->IsSpawned()) return;
  identity->_id = _nextId++;
  identity->_network = &_network;
  _network._objects[identity->_id] = identity;
  for (NetworkBehaviour* behaviour : identity->Behaviours())
    if (!behaviour->_objects.empty()) {
      _withObjects.push_back(identity);
      break;
    }
  identity->StartServer();
  if (identity->IsSpawned() && _localConnection) identity->StartClient();
  if (!identity->IsSpawned()) return;
  RebuildObservers(*identity, true);
  _rebuilds.emplace(_step + 1 + RebuildGroup(*identity) % StepsUntilRebuild(*identity), identity->_id);
}

void NetworkServer::Unspawn(SceneObject& object) {
  _network.TheWorld.Destroy(&object);
}

void NetworkServer::Forget(NetworkIdentity& identity) {
  std::erase(_changed, &identity);
  std::erase(_withObjects, &identity);
  if (NetworkConnection* owner = identity.Connection()) std::erase(owner->_owned, &identity);
  if (!_active) return;
  for (NetworkConnection* observer : identity._observers) SendRemove(identity, *observer);
  identity._observers.clear();
}

void NetworkServer::SetPlayer(NetworkConnection& connection, SceneObject& object) {
  auto* identity = object.Get<NetworkIdentity>();
  if (!identity) throw std::logic_error(object.Name + " can't be a player: it has no NetworkIdentity");
  if (connection._closing) return;
  if (NetworkConnection* before = identity->Connection(); before != &connection) {
    if (before) {
      std::erase(before->_owned, identity);
      if (before->Player() == identity) before->_player = nullptr;
    }
    connection._owned.push_back(identity);
  }
  identity->_connection = &connection;
  connection._player = identity;
  bool isKnown = Contains(identity->_observers, &connection);
  if (connection._local) _network.Client.MarkPlayer(*identity);

  Spawn(object);
  MakeReady(connection);
  if (!identity->IsSpawned()) return;
  AddObserver(*identity, connection);
  if (connection._local) {
    identity->StartLocalPlayer();
  } else if (isKnown) {
    Begin(NetworkMessageId::Player).PackedUnsigned(identity->Id());
    SendBytes(connection, Channel::Reliable);
  }
}

void NetworkServer::MakeReady(NetworkConnection& connection) {
  if (connection._ready) return;
  connection._ready = true;
  for (NetworkIdentity* identity : Spawned()) {
    auto* policy = identity->GetObject().Get<IObserverPolicy>();
    if (identity->Connection() == &connection || !policy || policy->OnCheckObserver(connection))
      AddObserver(*identity, connection);
  }
}

void NetworkServer::RebuildObservers(NetworkIdentity& identity, bool initialize) {
  if (!_active || !identity.IsSpawned()) return;
  std::vector<NetworkConnection*> observers;
  auto* policy = identity.GetObject().Get<IObserverPolicy>();
  if (!policy || !policy->OnRebuildObservers(observers, initialize)) {
    observers.clear();
    for (const auto& connection : _connections) observers.push_back(connection.get());
  }
  if (NetworkConnection* owner = identity.Connection()) observers.push_back(owner);

  for (NetworkConnection* observer : std::vector(identity._observers))
    if (!Contains(observers, observer)) RemoveObserver(identity, *observer);
  for (NetworkConnection* observer : observers)
    if (observer->IsReady()) AddObserver(identity, *observer);
  bool isLocalPlayers = identity.Connection() == _localConnection;
  if (initialize && _localConnection && !isLocalPlayers && !Contains(identity._observers, _localConnection))
    Show(identity, false);
}

void NetworkServer::RebuildNextObservers() {
  _step++;
  while (!_rebuilds.empty() && _rebuilds.top().first <= _step) {
    const NetId id = _rebuilds.top().second;
    _rebuilds.pop();
    auto found = _network._objects.find(id);
    if (found == _network._objects.end()) continue;
    _rebuilds.emplace(_step + StepsUntilRebuild(*found->second), id);
    RebuildObservers(*found->second);
  }
}

void NetworkServer::AddObserver(NetworkIdentity& identity, NetworkConnection& connection) {
  if (Contains(identity._observers, &connection)) return;
  // Send the changes to the other clients first, because the new one gets them with the whole state.
  SendChanges(identity);
  identity._observers.push_back(&connection);
  if (connection._local) {
    Show(identity, true);
  } else {
    SendSpawn(identity, connection);
  }
}

void NetworkServer::RemoveObserver(NetworkIdentity& identity, NetworkConnection& connection) {
  std::erase(identity._observers, &connection);
  if (connection._local) {
    Show(identity, false);
  } else {
    SendRemove(identity, connection);
  }
}

void NetworkServer::Show(NetworkIdentity& identity, bool visible) {
  if (std::exchange(identity._isShown, visible) == visible) return;
  if (auto* policy = identity.GetObject().Get<IObserverPolicy>()) policy->OnSetLocalVisibility(visible);
}

void NetworkServer::SendSpawn(NetworkIdentity& identity, NetworkConnection& connection) {
  ByteWriter& writer = Begin(NetworkMessageId::Spawn);
  writer.PackedUnsigned(identity.Id());
  Write(writer, identity.AssetId);
  writer.Bool(connection.Player() == &identity);
  Write(writer, identity.GetObject().Position());
  identity.WriteState(writer);
  SendBytes(connection, Channel::Reliable);
}

void NetworkServer::SendRemove(NetworkIdentity& identity, NetworkConnection& connection) {
  if (connection._local) return;
  Begin(NetworkMessageId::Remove).PackedUnsigned(identity.Id());
  SendBytes(connection, Channel::Reliable);
}

void NetworkServer::SendChanges(NetworkIdentity& identity) {
  identity._changed = false;
  if (!identity.HasChanges()) return;
  bool isHeard = std::any_of(identity._observers.begin(), identity._observers.end(),
                             [](const NetworkConnection* observer) { return !observer->_local; });
  if (isHeard) {
    ByteWriter& writer = Begin(NetworkMessageId::Changes);
    writer.PackedUnsigned(identity.Id());
    identity.WriteChanges(writer);
    for (NetworkConnection* observer : identity._observers)
      if (!observer->_local) SendBytes(*observer, Channel::Reliable);
  }
  identity.ForgetChanges();
}

}  // namespace Skelder
