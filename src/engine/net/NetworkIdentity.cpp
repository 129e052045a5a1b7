#include "engine/net/NetworkIdentity.h"

#include "engine/net/Network.h"
#include "engine/net/NetworkBehaviour.h"

namespace Skelder {

namespace {
// Calls `read`. If that fails, the error names the object, the component and the part that couldn't be read.
template <class F>
void Naming(const NetworkBehaviour& component, const char* what, F&& read) {
  try {
    read();
  } catch (const WireError& error) {
    throw WireError(component.GetObject().Name + " " + std::to_string(component.NetId()) + ", " +
                    TypeName(typeid(component)) + "." + what + ": " + error.what());
  }
}
}  // namespace

NetworkConnection* NetworkIdentity::Connection() const {
  NetworkConnection* connection = _connection.Get();
  return connection && !connection->_closing ? connection : nullptr;
}

void NetworkIdentity::RebuildBehaviours() {
  _hasBehaviours = true;
  _behaviours = GetObject().GetAll<NetworkBehaviour>();
  if (_behaviours.size() > 64)
    throw std::logic_error(GetObject().Name + " has more than 64 networked components");
  for (size_t i = 0; i < _behaviours.size(); i++) {
    _behaviours[i]->_identity = this;
    _behaviours[i]->_index = static_cast<uint8_t>(i);
  }
}

const std::vector<NetworkBehaviour*>& NetworkIdentity::Behaviours() {
  if (!_hasBehaviours) RebuildBehaviours();
  return _behaviours;
}

void NetworkIdentity::OnDestroy() {
  if (!_network) return;
  _network->Server.Forget(*this);
  _network->_objects.erase(_id);
  _network = nullptr;
}

// Writes the whole state: the number of components, and then each of them.
void NetworkIdentity::WriteState(ByteWriter& writer) {
  writer.Byte(static_cast<uint8_t>(Behaviours().size()));
  for (NetworkBehaviour* behaviour : _behaviours) behaviour->WriteState(writer);
}

void NetworkIdentity::ReadState(ByteReader& reader) {
  size_t count = reader.Byte();
  if (count != Behaviours().size())
    throw WireError(GetObject().Name + " has " + std::to_string(_behaviours.size()) +
                    " networked components here and " + std::to_string(count) + " on the server");
  for (NetworkBehaviour* behaviour : _behaviours)
    Naming(*behaviour, "first state", [&] { behaviour->ReadState(reader); });
  if (!reader.AtEnd())
    throw WireError(GetObject().Name + "'s first state has " + std::to_string(reader.Left()) +
                    " bytes more than its components read");
}

// Writes the changes: a mask of the changed components, and then the changes of each.
void NetworkIdentity::WriteChanges(ByteWriter& writer) {
  uint64_t mask = 0;
  for (size_t i = 0; i < _behaviours.size(); i++)
    if (_behaviours[i]->HasChanges()) mask |= uint64_t{1} << i;
  writer.PackedUnsigned(mask);
  for (size_t i = 0; i < _behaviours.size(); i++)
    if (mask >> i & 1) _behaviours[i]->WriteChanges(writer);
}

void NetworkIdentity::ReadChanges(ByteReader& reader) {
  uint64_t mask = reader.PackedUnsigned64();
  for (size_t i = 0; i < 64; i++) {
    if (!(mask >> i & 1)) continue;
    if (i >= Behaviours().size())
      throw WireError(GetObject().Name + " has no networked component " + std::to_string(i));
    Naming(*_behaviours[i], "changes", [&] { _behaviours[i]->ReadChanges(reader); });
    if (!IsAlive()) return;  // a hook has destroyed the object
  }
  if (!reader.AtEnd())
    throw WireError(GetObject().Name + "'s changes have " + std::to_string(reader.Left()) +
                    " bytes more than its components read");
}

bool NetworkIdentity::HasChanges() {
  for (NetworkBehaviour* behaviour : Behaviours())
    if (behaviour->HasChanges()) return true;
  return false;
}

void NetworkIdentity::ForgetChanges() {
  for (NetworkBehaviour* behaviour : Behaviours()) behaviour->ForgetChanges();
}

void NetworkIdentity::TakeCall(ByteReader& reader, bool isCommand) {
  size_t component = reader.Byte(), index = reader.Byte();
  RemoteCall* call = component < Behaviours().size() ? _behaviours[component]->FindCall(index) : nullptr;
  if (!call || call->IsCommand() != isCommand)
    throw WireError(GetObject().Name + " has no " + (isCommand ? "command " : "remote call ") +
                    std::to_string(component) + "." + std::to_string(index));
  Naming(*_behaviours[component], call->Name, [&] { call->Receive(reader); });
}

// A component's start can destroy the object or add components, so use a copy of the list and check after
// each call.
void NetworkIdentity::StartServer() {
  for (NetworkBehaviour* behaviour : std::vector(Behaviours()))
    if (IsSpawned() && behaviour->IsAlive()) Guarded([&] { behaviour->OnStartServer(); });
}
void NetworkIdentity::StartClient() {
  for (NetworkBehaviour* behaviour : std::vector(Behaviours()))
    if (IsSpawned() && behaviour->IsAlive()) Guarded([&] { behaviour->OnStartClient(); });
}
void NetworkIdentity::StartLocalPlayer() {
  for (NetworkBehaviour* behaviour : std::vector(Behaviours()))
    if (IsLocalPlayer() && behaviour->IsAlive()) Guarded([&] { behaviour->OnStartLocalPlayer(); });
}

}  // namespace Skelder
