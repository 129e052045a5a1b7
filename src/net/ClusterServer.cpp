#include "net/ClusterServer.h"

#include <algorithm>
#include <sodium.h>
#include <stdexcept>

#include "engine/LogLimit.h"

namespace Skelder {

uint64_t NewCallId() {
  uint64_t id = 0;
  while (id == 0) randombytes_buf(&id, sizeof id);
  return id;
}

Route Route::FromString(std::string_view text) {
  std::vector<std::string> parts;
  for (size_t from = 0; from <= text.size();) {
    size_t dot = std::min(text.find('.', from), text.size());
    parts.emplace_back(text.substr(from, dot - from));
    from = dot + 1;
  }
  if (parts.size() == 2) return {"", parts[0], parts[1]};
  if (parts.size() == 3) return {parts[0], parts[1], parts[2]};
  throw std::invalid_argument("invalid route: " + std::string(text));
}

std::string Route::ToString() const {
  return (SvType.empty() ? "" : SvType + ".") + Service + "." + Method;
}

void LogFailedCall(const Route& route, const ClusterReply& reply) {
  static LogLimit failures;
  failures.Log(LogError, route.ToString() +
                             " failed: " + (reply.Error.empty() ? "the answer can't be read" : reply.Error));
}

void QuentaClusterServer::AddServer(const std::string& id) {
  std::function<void()> ready;
  {
    std::lock_guard lock(_lock);
    _validServers.push_back(id);
    ready = std::exchange(_ready, nullptr);
  }
  if (ready) ready();
}

void QuentaClusterServer::RemoveServer(const std::string& id) {
  std::lock_guard lock(_lock);
  auto found = std::find(_validServers.begin(), _validServers.end(), id);
  if (found != _validServers.end()) _validServers.erase(found);
}

bool QuentaClusterServer::IsReady() const {
  std::lock_guard lock(_lock);
  return !_validServers.empty();
}

void QuentaClusterServer::SetReady(std::function<void()> ready) {
  {
    std::lock_guard lock(_lock);
    if (_validServers.empty()) {
      _ready = std::move(ready);
      return;
    }
  }
  if (ready) ready();
}

Answer<ClusterReply> QuentaClusterServer::RPC(const Route& route, std::string request, uint64_t callId) {
  std::vector<std::string> ids;
  {
    std::lock_guard lock(_lock);
    ids = _validServers;
  }
  if (ids.empty()) {
    Answer<ClusterReply> none;
    none.Set({"", "the cluster has no backend server now"});
    return none;
  }
  std::rotate(ids.begin(), ids.begin() + _random.Range(0, static_cast<int32_t>(ids.size())), ids.end());
  static LogLimit calls;  // a result is sent every two seconds until a backend has stored it
  calls.Log(LogInfo, "Sending RPC to " + ids.front() + " " + route.ToString());
  return _transport.Call(std::move(ids), route, std::move(request), callId);
}

}  // namespace Skelder
