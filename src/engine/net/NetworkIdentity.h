#pragma once

#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "engine/SceneObject.h"
#include "engine/StableHash.h"
#include "engine/net/Link.h"

namespace Skelder {

class Network;
class NetworkBehaviour;
class NetworkConnection;

// The number of an object that the server has spawned. It is the same in all processes of the match. 0 means
// none.
using NetId = uint32_t;

// The template from which each process creates its copy of a spawned object.
struct AssetId {
  uint32_t Value = 0;

  constexpr AssetId() = default;
  constexpr explicit AssetId(std::string_view templateName) : Value(StableHash(templateName)) {}
  auto operator<=>(const AssetId&) const = default;
  void WriteTo(ByteWriter& writer) const { writer.Int32(static_cast<int32_t>(Value)); }
  void ReadFrom(ByteReader& reader) { Value = static_cast<uint32_t>(reader.Int32()); }
  void ReadFrom(const JsonValue& json) { *this = AssetId(json.AsString()); }
};

// Decides which clients receive the object, with its state and its remote calls. It is a component beside the
// identity. Without one, all ready clients receive the object. The client that controls the object always
// does.
class IObserverPolicy {
public:
  virtual ~IObserverPolicy() = default;
  // Returns whether a client can receive the object, when the client becomes ready or the object is spawned.
  virtual bool OnCheckObserver(NetworkConnection& connection) = 0;
  // Finds all clients that should receive the object. Returns false to let the network decide.
  virtual bool OnRebuildObservers(std::vector<NetworkConnection*>& observers, bool initialize) = 0;
  // The seconds until the server asks for these clients again.
  virtual float RebuildInterval() const { return 1; }
  // In a match inside the client: the client has started or stopped receiving the object.
  virtual void OnSetLocalVisibility(bool) {}
};

// Makes an object part of the match's network. It must be beside the object's networked components.
class NetworkIdentity final : public Component {
public:
  // "Components": [{ "Type": "NetworkIdentity", "AssetId": "ProjectileController" }, ...]
  Skelder::AssetId AssetId;
  static constexpr auto Fields = FieldList(Field("AssetId", &NetworkIdentity::AssetId));

  // 0 before the spawn.
  NetId Id() const { return _id; }
  bool IsSpawned() const { return _network != nullptr; }

  // Server only: the client to which the object belongs. A player's body keeps its client while the player
  // watches through a spectator. Null if it belongs to nobody or the connection is closed.
  NetworkConnection* Connection() const;
  const std::vector<NetworkConnection*>& Observers() const { return _observers; }

  // Client only: true if this client controls the object now.
  bool IsLocalPlayer() const { return _isLocalPlayer; }

  // The object's networked components in their order, which must be the same on both sides. Must be called
  // again if a component is added later.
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
  // Carries out a command on the server, or another remote call on a client.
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
  bool _changed = false;  // the object is on the server's list of changed objects
  bool _isLocalPlayer = false;
  // Client only: the object was this client's player, and hasn't been given to another client since
  bool _isOwned = false;
  bool _isShown = true;  // for matches inside the client
};

}  // namespace Skelder
