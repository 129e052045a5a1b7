#include "metagame/LocalMetagameClient.h"

#include <algorithm>

#include "engine/Numbers.h"
#include "engine/Uuid.h"
#include "metagame/Reward.h"
#include "metagame/RouteHandlers.h"
#include "protocol/authenticate_player_answer.pb.h"
#include "protocol/authenticate_player_args.pb.h"
#include "protocol/default_answer.pb.h"
#include "protocol/default_args.pb.h"
#include "protocol/default_int32_args.pb.h"
#include "protocol/get_offer_bundle_answer.pb.h"
#include "protocol/get_relationships_args.pb.h"
#include "protocol/get_relationships_response.pb.h"
#include "protocol/open_chest_answer.pb.h"
#include "protocol/open_chest_args.pb.h"
#include "protocol/team_status_response.pb.h"

namespace Skelder {

using namespace TutorialConstants;

namespace {

constexpr double AnswerSeconds = 0.1;
constexpr int MatchChestSlots = 4;
constexpr int32_t ChestGoldMin = 285, ChestGoldEnd = 315;
constexpr int32_t UpgradeCost = 360;
constexpr uint32_t FirstLeague = 1;  // The trophies of the first run never suffice for another league.

template <class Answer>
Answer Ok() {
  Answer answer;
  answer.set_code(std::string(QuentaCodes::OK));
  return answer;
}

SyncPlayer NewPlayer(World& world, DeviceInfoRetriever& device) {
  SyncPlayer player;
  player.Id = NewUuid();
  const std::string region = device.GetRegionCode();
  player.Locale = region.empty() ? "XX" : region;
  player.SelectedCharId = InitialCharacters[static_cast<size_t>(
      world.Effects.Range(0, static_cast<int32_t>(InitialCharacters.size())))];
  return player;
}

protos::AuthenticatePlayerAnswer Describe(const SyncPlayer& record) {
  auto answer = Ok<protos::AuthenticatePlayerAnswer>();
  answer.set_token(AccountMarkers::Offline);

  auto& player = *answer.mutable_dataplayer();
  player.set_id(record.Id);
  player.set_name(record.Name);
  player.set_gold(static_cast<uint32_t>(std::max(0, record.Gold)));
  player.set_gems(record.Gems);
  player.set_trophies(static_cast<uint32_t>(std::max(0, record.Trophies)));
  player.set_league(FirstLeague);
  player.set_tutorial(record.TutorialStep);

  for (int slot = 0; slot < MatchChestSlots; slot++) answer.mutable_dataplayerchests()->add_matchchests();
  if (record.Chest) {
    auto& chest = *answer.mutable_dataplayerchests()->mutable_matchchests(0);
    chest.set_type(ChestReward);
    chest.set_league(FirstLeague);
  }

  answer.mutable_datainventory()->set_selectedcharid(record.SelectedCharId);
  auto& character = *answer.mutable_datainventory()->add_characters();
  character.set_id(record.SelectedCharId);
  character.set_level(static_cast<uint32_t>(std::max(0, record.CharLevel)));
  character.set_amount(static_cast<uint32_t>(std::max(0, record.CharAmount)));
  character.set_trophies(player.trophies());

  answer.mutable_dataitems();
  auto& loadout = *answer.mutable_dataloadouts()->add_loadouts();
  loadout.set_loadoutid(NewUuid());
  loadout.set_charid(record.SelectedCharId);
  return answer;
}

}  // namespace

struct LocalMetagameClient::Handlers : RouteHandlers<LocalMetagameClient> {
  Handlers() {
    using Client = LocalMetagameClient;
    using protos::DefaultAnswer, protos::DefaultArgs;
    const auto nothing = [](Client&, const auto&) { return Ok<DefaultAnswer>(); };

    On(Routes::Authenticate, [](Client& client, const protos::AuthenticatePlayerArgs& args) {
      if (args.accesstoken().empty()) {
        client._record.Locale = args.locale();
        client.Store();
      }
      return Describe(client._record);
    });
    On(Routes::CompleteTutorialStep, [](Client& client, const DefaultArgs&) {
      SyncPlayer& record = client._record;
      const auto done = static_cast<MetagameTutorialStepType>(record.TutorialStep);
      const auto next = NextTutorialStep(done);
      record.TutorialStep = static_cast<uint8_t>(next);
      if (IsOnBotMatchTutorialStep(done)) {
        record.Gold += GoldReward;
        record.Trophies += TrophiesReward;
        record.Chest = true;
      }
      next == MetagameTutorialStepType::Complete ? client.HandOver() : client.Store();
      return Ok<DefaultAnswer>();
    });
    On(Routes::ChangeChar, [](Client& client, const DefaultArgs& args) {
      client._record.SelectedCharId = args.parameter();
      client.Store();
      return Ok<DefaultAnswer>();
    });
    On(Routes::ChangeName, [](Client& client, const DefaultArgs& args) {
      if (!args.parameter().empty()) {
        client._record.Name = args.parameter();
        client.Store();
      }
      return Ok<DefaultAnswer>();
    });
    On(Routes::StartUnlocking, nothing);
    On(Routes::OpenMatchChest, [](Client& client, const protos::OpenChestArgs&) {
      SyncPlayer& record = client._record;
      const int32_t gold = client._world.Effects.Range(ChestGoldMin, ChestGoldEnd);
      record.Gold += gold;
      record.CharAmount++;
      record.Chest = false;
      client.Store();
      auto answer = Ok<protos::OpenChestAnswer>();
      Write(Reward{RewardCategory::Currency, "soft", gold}, *answer.add_rewards());
      Write(Reward{RewardCategory::Character, record.SelectedCharId, 1}, *answer.add_rewards());
      return answer;
    });
    On(Routes::MarkItemNotNew, nothing);
    On(Routes::UpgradeCharacterLevel, [](Client& client, const DefaultArgs&) {
      client._record.CharLevel++;
      client._record.Gold -= UpgradeCost;
      client.Store();
      return Ok<DefaultAnswer>();
    });
    On(Routes::CompleteTutorial, [](Client& client, const DefaultArgs&) {
      SyncPlayer& record = client._record;
      record.Trophies = 2 * TrophiesReward;
      record.Gold = InitialGold + 4 * GoldReward;
      record.Gems = InitialGems + 2;
      record.TutorialStep = static_cast<uint8_t>(MetagameTutorialStepType::Complete);
      record.Chest = false;
      record.CharAmount = 2;
      record.CharLevel = 1;
      client.HandOver();
      return Ok<DefaultAnswer>();
    });
    On(Routes::GetRelationships,
       [](Client&, const protos::GetRelationshipsArgs&) { return Ok<protos::GetRelationshipsResponse>(); });
    On(Routes::GetCurrentTeam, [](Client&, const DefaultArgs&) { return Ok<protos::TeamStatusResponse>(); });
    On(Routes::GetOfferBundle, [](Client&, const DefaultArgs&) { return protos::GetOfferBundleAnswer(); });
  }
};

LocalMetagameClient::LocalMetagameClient(World& world, Player& player, DeviceInfoRetriever& device)
    : _world(world), _player(player), _handlers(std::make_unique<Handlers>()) {
  if (auto stored = SyncPlayer::Load(player.Store(), player.LocalPlayerKey())) {
    _record = std::move(*stored);
  } else {
    _record = NewPlayer(world, device);
    Store();
  }
}
LocalMetagameClient::~LocalMetagameClient() = default;

// From the next start on, the player is online. Save both values at once: if the game ended between two
// saves, the first run could neither go on nor be handed over.
void LocalMetagameClient::HandOver() {
  _record.Write(_player.Store(), _player.LocalPlayerKey());
  _player.Save(AccountMarkers::ToHandOver, _record.Id);
}

void LocalMetagameClient::Connect() {
  _world.After(AnswerSeconds, _lifetime.Bind([this] {
    if (auto connected = ConnectedCallback) connected(*this);
  }));
}

void LocalMetagameClient::HealthCheck(std::function<void()> success, ErrorCallback) {
  if (success) success();
}

void LocalMetagameClient::Request(const std::string& route, std::string payload, AnswerCallback answered,
                                  ErrorCallback failed) {
  _world.After(AnswerSeconds, _lifetime.Bind([this, route, payload = std::move(payload), answered, failed] {
    if (auto answer = _handlers->Answer(*this, route, payload)) {
      answered(*answer);
    } else {
      const std::string problem = "method not found " + route;
      LogError(problem);
      if (failed) failed({std::string(QuentaCodes::NOT_FOUND), problem, {}});
    }
  }));
}

}  // namespace Skelder
