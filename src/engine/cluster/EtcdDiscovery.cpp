#include <chrono>
#include <nlohmann/json.hpp>

#include "engine/Base64.h"
#include "engine/Log.h"
#include "engine/cluster/Discovery.h"
#include "engine/http/HttpClient.h"

namespace Skelder {

namespace {

using Server = QuentaCluster::Server;
using Json = nlohmann::json;
using SteadyClock = std::chrono::steady_clock;

// Each server holds a key for as long as it keeps its lease alive. Keys and values travel in base 64.
class EtcdDiscovery final : public IServiceDiscovery {
public:
  EtcdDiscovery(const QuentaCluster::SDConfig& config, Server self)
      : _config(config), _self(std::move(self)) {
    for (size_t from = 0; from < config.Endpoints.size();) {
      const size_t end = std::min(config.Endpoints.find(',', from), config.Endpoints.size());
      _endpoints.push_back(config.Endpoints.substr(from, end - from));
      from = end + 1;
    }
  }

  ~EtcdDiscovery() override {
    if (!_lease.empty()) Ask("/v3/lease/revoke", {{"ID", _lease}});
  }

  std::optional<std::vector<Server>> Look() override {
    if (!KeepAlive()) return std::nullopt;
    const std::string prefix = _config.EtcdPrefix + "servers/";
    std::string end = prefix;
    end.back()++;
    const auto answer = Ask("/v3/kv/range", {{"key", ToBase64(prefix)}, {"range_end", ToBase64(end)}});
    if (!answer) return std::nullopt;
    std::vector<Server> servers;
    bool isAnnounced = false;
    for (const Json& entry : answer->value("kvs", Json::array())) {
      auto server = ServerFromText(FromBase64(entry.value("value", "")));
      if (!server) {
        LogWarning("etcd holds something that is no server: " + FromBase64(entry.value("key", "")));
      } else if (server->Id == _self.Id) {
        isAnnounced = *server == _self;
      } else {
        servers.push_back(std::move(*server));
      }
    }
    if (!isAnnounced) _lease.clear();  // etcd has lost the key, so announce this server again
    return servers;
  }

private:
  // Announces this server, or renews its lease.
  bool KeepAlive() {
    const auto now = SteadyClock::now();
    if (!_lease.empty() && now - _keptAt < std::chrono::seconds(_config.HeartbeatTTLSec) / 3) return true;
    if (!_lease.empty()) {
      const auto kept = Ask("/v3/lease/keepalive", {{"ID", _lease}});
      if (!kept) return false;
      // If the lease has ended, the answer is a success without a TTL.
      if (kept->value("result", Json::object()).contains("TTL")) {
        _keptAt = now;
        return true;
      }
      _lease.clear();
    }
    const auto granted = Ask("/v3/lease/grant", {{"TTL", _config.HeartbeatTTLSec}});
    if (!granted || !granted->contains("ID")) return false;
    const std::string lease = granted->value("ID", "");
    const std::string key = _config.EtcdPrefix + "servers/" + _self.Type + "/" + _self.Id;
    if (!Ask("/v3/kv/put", {{"key", ToBase64(key)}, {"value", ToBase64(ToText(_self))}, {"lease", lease}}))
      return false;
    _lease = lease;
    _keptAt = now;
    return true;
  }

  // Returns nothing if no endpoint answers.
  std::optional<Json> Ask(const std::string& path, const Json& question) {
    for (size_t tries = 0; tries < _endpoints.size(); tries++) {
      const HttpAnswer answer = FetchNow({.Url = _endpoints[_endpoint] + path,
                                          .Method = "POST",
                                          .Body = question.dump(),
                                          .TimeoutSeconds = 2});
      Json json = Json::parse(answer.Body, nullptr, false);
      if (!answer.IsError() && json.is_object()) {
        if (std::exchange(_isAway, false)) LogInfo("etcd is back");
        return json;
      }
      if (!std::exchange(_isAway, true)) LogWarning("etcd doesn't answer " + path + ": " + answer.Error);
      _endpoint = (_endpoint + 1) % _endpoints.size();
    }
    return std::nullopt;
  }

  const QuentaCluster::SDConfig _config;
  const Server _self;
  std::vector<std::string> _endpoints;
  size_t _endpoint = 0;
  std::string _lease;  // a number, which etcd writes as text
  SteadyClock::time_point _keptAt;
  bool _isAway = false;
};

}  // namespace

std::unique_ptr<IServiceDiscovery> DiscoverByEtcd(const QuentaCluster::SDConfig& config, Server self) {
  return std::make_unique<EtcdDiscovery>(config, std::move(self));
}

}  // namespace Skelder
