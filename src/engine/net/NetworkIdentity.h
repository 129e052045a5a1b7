#pragma once

#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "engine/SceneObject.h"
#include "engine/net/Link.h"

namespace Skelder {

class Network;
class NetworkBehaviour;
class NetworkConnection;

// Names an object that the server has spawned, the same in every process of the match. 0 is none.
using NetId = uint32_t;

// Names the template from which each process makes its own copy of a spawned object.
struct AssetId {
  uint32_t Value = 0;

  constexpr AssetId() = default;
  constexpr explicit AssetId(std::string_view templateName) {
    uint32_t hash = 2166136261u;
    for (char c : templateName) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    Value = hash;
  }
  auto operator<=>(const AssetId&) const = default;
  void WriteTo(ByteWriter& writer) const { writer.Int32(static_cast<int32_t>(Value)); }
  void ReadFrom(ByteReader& reader) { Value = static_cast<uint32_t>(reader.Int32()); }
  void ReadFrom(const JsonValue& json) { *this = AssetId(json.AsString()); }
};

// Decides which clients observe its object: they get its spawn, its state and its remote calls. A component
// beside the identity; without one, every ready client observes. A player's own client always does.
class IObserverPolicy {
public:
  virtual ~IObserverPolicy() = default;
  // Whether this client may observe, when it becomes ready or the object is spawned.
  virtual bool OnCheckObserver(NetworkConnection& connection) = 0;
  // Fills the set of observers anew. False leaves the choice to the network layer.
  virtual bool OnRebuildObservers(std::vector<NetworkConnection*>& observers, bool initialize) = 0;
  // In a match inside the client: its own client has begun or ceased to observe the object.
  virtual void OnSetLocalVisibility(bool) {}
};

// Makes an object part of the match's network. It stands on the object that the server spawns, beside its
// networked components.
class NetworkIdentity final : public Component {
public:
  // "Components": [{ "Type": "NetworkIdentity", "AssetId": "ProjectileController" }, ...]
  Skelder::AssetId AssetId;
  static constexpr auto Fields = FieldList(Field("AssetId", &NetworkIdentity::AssetId));

  // 0 before the spawn.
  NetId Id() const { return _id; }
  bool IsSpawned() const { return _network != nullptr; }

  // Server: whose object this is. A player's body keeps its connection while the player watches through a
  // spectator. Null for what belongs to nobody, and once the connection has closed.
  NetworkConnection* Connection() const;
  bool IsConnectionReady() const;
  const std::vector<NetworkConnection*>& Observers() const { return _observers; }

  // Client: this client acts through this object now.
  bool IsLocalPlayer() const { return _isLocalPlayer; }

  // The networked components of the object, in component order, which must be the same on both sides. To be
  // called again when one is added after the first use.
  void RebuildBehaviours();
  const std::vector<NetworkBehaviour*>& Behaviours();

protected:
  void OnDestroy() override;

private:
  friend class NetworkBehaviour;
  friend class NetworkClient;
  friend class NetworkServer;
  friend class RemoteCall;

  void WriteState(ByteWriter& writer);
  void ReadState(ByteReader& reader);
  void WriteChanges(ByteWriter& writer);
  void ReadChanges(ByteReader& reader);
  bool HasChanges();
  void ForgetChanges();
  // Carries out a command, on the server, or any other remote call, on a client.
  void TakeCall(ByteReader& reader, bool isCommand);

  void StartServer();
  void StartClient();
  void StartLocalPlayer();

  Network* _network = nullptr;
  NetId _id = 0;
  Ref<NetworkConnection> _connection;
  std::vector<NetworkConnection*> _observers;
  std::vector<NetworkBehaviour*> _behaviours;
  bool _hasBehaviours = false;
  bool _changed = false;  // on the server's list of what has to be sent
  bool _isLocalPlayer = false;
  bool _isOwned = false;  // client: has been its player and was not given to another since
  bool _isShown = true;   // match inside the client
};

}  // namespace Skelder
