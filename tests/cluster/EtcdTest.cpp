#include <atomic>
#include <gtest/gtest.h>
#include <httplib.h>
#include <map>
#include <nlohmann/json.hpp>
#include <thread>

#include "engine/Base64.h"
#include "engine/cluster/Discovery.h"

namespace Skelder {
namespace {

// As much of an etcd as servers need to find each other.
class Etcd {
public:
  Etcd() {
    On("/v3/lease/grant", [this](const Json&) {
      _leases[std::to_string(++_last)];
      return Json{{"ID", std::to_string(_last)}, {"TTL", "1"}};
    });
    On("/v3/lease/keepalive", [this](const Json& question) {
      Json result{{"ID", question["ID"]}};
      if (_leases.contains(question["ID"])) result["TTL"] = "1";
      return Json{{"result", result}};
    });
    On("/v3/lease/revoke", [this](const Json& question) {
      _leases.erase(question["ID"]);
      return Json::object();
    });
    On("/v3/kv/put", [this](const Json& question) {
      _leases[question["lease"]] = {FromBase64(question["key"]), question["value"]};
      return Json::object();
    });
    On("/v3/kv/range", [this](const Json& question) {
      auto found = Json::array();
      for (const auto& [lease, entry] : _leases)
        if (entry.first >= FromBase64(question["key"]) && entry.first < FromBase64(question["range_end"]))
          found.push_back({{"key", ToBase64(entry.first)}, {"value", entry.second}});
      return Json{{"kvs", found}};
    });
    Endpoint = "http://127.0.0.1:" + std::to_string(_http.bind_to_any_port("127.0.0.1"));
    _serving = std::thread([this] { _http.listen_after_bind(); });
  }
  ~Etcd() {
    _http.stop();
    _serving.join();
  }
  void LoseEverything() { _leases.clear(); }
  void Put(const std::string& key, const std::string& value) { _leases[key] = {key, ToBase64(value)}; }
  std::string Endpoint;
  std::atomic<bool> HasLeader = true;

private:
  using Json = nlohmann::json;
  void On(const char* path, std::function<Json(const Json&)> answer) {
    _http.Post(path, [=, this](const httplib::Request& request, httplib::Response& response) {
      response.status = HasLeader ? 200 : 503;
      const Json problem{{"error", "etcdserver: no leader"}, {"code", 14}};
      response.set_content((HasLeader ? answer(Json::parse(request.body)) : problem).dump(),
                           "application/json");
    });
  }
  // Each lease has one entry: a key, and its value in base 64. Tests ask for one thing after another.
  std::map<std::string, std::pair<std::string, std::string>> _leases;
  int _last = 0;
  httplib::Server _http;
  std::thread _serving;
};

std::string SeenBy(IServiceDiscovery& server) {
  const auto seen = server.Look();
  if (!seen) return "etcd is away";
  std::string ids;
  for (const auto& each : *seen) ids += each.Id + " ";
  return ids;
}

TEST(Etcd, ServersFindEachOtherAlsoAfterAnOutageThatHasLostThem) {
  Etcd etcd;
  const auto join = [&](const std::string& prefix, const std::string& id, int leaseSeconds) {
    return DiscoverByEtcd({.Endpoints = etcd.Endpoint, .EtcdPrefix = prefix, .HeartbeatTTLSec = leaseSeconds},
                          {id, "any"});
  };
  auto match = join("players/", "match", 1);  // renews its lease each time
  const auto backend = join("players/", "backend", 1000), trial = join("trial/", "trial", 1000);
  for (const char* time : {"at first", "after the outage"}) {
    SCOPED_TRACE(time);
    for (IServiceDiscovery* server : {match.get(), backend.get()}) SeenBy(*server);
    EXPECT_EQ(SeenBy(*trial), "") << "another system's servers would get the players";
    EXPECT_EQ(SeenBy(*backend), "match ");
    EXPECT_EQ(SeenBy(*match), "backend ");
    etcd.HasLeader = false;
    for (IServiceDiscovery* server : {match.get(), backend.get()})
      EXPECT_EQ(SeenBy(*server), "etcd is away") << "the others would be forgotten";
    etcd.HasLeader = true;
    etcd.LoseEverything();
  }
  SeenBy(*match);
  EXPECT_EQ(SeenBy(*backend), "match ");
  match.reset();
  EXPECT_EQ(SeenBy(*backend), "") << "players would be sent to a server that has ended";
}

TEST(Etcd, WhatIsNoServerDisturbsNobody) {
  Etcd etcd;
  const auto backend = DiscoverByEtcd({.Endpoints = etcd.Endpoint}, {"backend", "any"});
  const char* entries[] = {"rubbish",
                           "[]",
                           "{}",
                           R"({"id":"a"})",
                           R"({"type":"b"})",
                           R"({"id":1,"type":"c"})",
                           R"({"id":"match","type":"game"})"};
  for (const std::string entry : entries) etcd.Put("servers/" + entry, entry);
  EXPECT_EQ(SeenBy(*backend), "match ");
}

}  // namespace
}  // namespace Skelder
