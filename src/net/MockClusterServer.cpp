#include "net/MockClusterServer.h"

#include "protocol/QuentaCodes.h"
#include "protocol/config_hash.pb.h"
#include "protocol/get_player_profile_answer.pb.h"
#include "protocol/player_exit_answer.pb.h"

namespace Skelder {

namespace {
constexpr const char* IdOfNobody = "74d6f97e-4aaf-4b0a-aed9-ee026e155dcc";
}

MockClusterServer::MockClusterServer(const LocalPlayer& player) {
  protos::GetPlayerProfileAnswer profile;
  profile.set_name(player.Name);
  profile.set_id(player.Id.empty() ? IdOfNobody : player.Id);
  profile.set_score(player.Trophies);
  profile.set_char_(player.Character);
  profile.mutable_nextchest()->set_type("silver");
  profile.set_goldtimefactor(0.1f);
  profile.set_maxgoldtowin(0);
  profile.set_chestunitstowinreward(-1);
  profile.set_activecharscore(200);
  profile.set_activecharlevel(player.CharacterLevel);
  for (const LocalPlayer::Item& item : player.Items) {
    auto* entry = profile.mutable_items()->add_items();
    entry->set_key(item.Key);
    entry->set_level(item.Level);
  }
  _mockResponses["metagame.playerRemote.playerEnterRoom"] = profile.SerializeAsString();

  protos::PlayerExitAnswer exit;
  exit.set_code(std::string(QuentaCodes::OK));
  exit.mutable_player()->set_id("00000000-00000-0000-0000000000");
  exit.mutable_player()->set_score(-1);
  _mockResponses["metagame.matchRemote.playerExitRoom"] = exit.SerializeAsString();

  protos::ConfigHash hash;
  hash.set_hash("mock-config-hash");
  _mockResponses["metagame.playerRemote.getGameConfigHash"] = hash.SerializeAsString();
}

Answer<ClusterReply> MockClusterServer::RPC(const Route& route, std::string, uint64_t) {
  Answer<ClusterReply> answer;
  auto found = _mockResponses.find(route.ToString());
  if (found == _mockResponses.end()) {
    answer.Set({"", "method not found: " + route.ToString()});
  } else {
    answer.Set({found->second, ""});
  }
  return answer;
}

}  // namespace Skelder
