#include "Backend.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <nlohmann/json.hpp>
#include <openssl/sha.h>
#include <random>
#include <stdexcept>
#include <unordered_map>

#include "Friends.h"
#include "HttpServer.h"
#include "MatchServers.h"
#include "Offers.h"
#include "PlayerRoutes.h"
#include "engine/Numbers.h"
#include "engine/Uuid.h"
#include "engine/cluster/QuentaCluster.h"
#include "engine/rpc/QuentaServer.h"
#include "metagame/PlayerName.h"
#include "protocol/authenticate_player_answer.pb.h"
#include "protocol/authenticate_player_args.pb.h"
#include "protocol/config_game_info.pb.h"
#include "protocol/config_hash.pb.h"
#include "protocol/default_args.pb.h"
#include "protocol/enter_room_args.pb.h"
#include "protocol/get_player_profile_answer.pb.h"
#include "protocol/player_exit_answer.pb.h"
#include "protocol/player_exit_args.pb.h"

namespace Skelder {

namespace {

constexpr size_t MatchChestSlots = 4;
constexpr int32_t ChestUnitsPerChest = 1000;  // about as many as for winning a match
// The chests from matches, in this order again and again.
constexpr const char* MatchChests[] = {"silver", "silver", "silver", "silver", "gold"};
constexpr int64_t MillisecondsPerDay = 24 * 60 * 60 * 1000;

// The most that a player can have after its first run: it has won two matches, and opened the tutorial's
// chest after each.
constexpr int32_t FirstRunTrophies = 2 * TutorialConstants::TrophiesReward;
constexpr int32_t FirstRunGold = TutorialConstants::InitialGold + 2 * (TutorialConstants::GoldReward + 314);
constexpr int32_t FirstRunGems = TutorialConstants::InitialGems + 2;

std::string HashOf(const std::string& bytes) {
  unsigned char hash[SHA256_DIGEST_LENGTH];
  SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), hash);
  std::string text;
  char digits[3];
  for (unsigned char byte : hash) {
    std::snprintf(digits, sizeof digits, "%02x", byte);
    text += digits;
  }
  return text;
}

QuentaError Refused(std::string_view code, std::string message) {
  return {std::string(code), std::move(message), {}};
}

}  // namespace

struct Backend::Core final : IQuentaService, IClusterService {
  explicit Core(const Setup& setup)
      : Settings(setup),
        ConfigHash(HashOf(setup.GameConfig)),
        Config(Parse(setup.GameConfig)),
        Players(setup.PlayersFile),
        Network(SocialNetworkFile::Read(setup.SocialNetwork)) {
    ClusterRoutes.On(Routes::GetGameConfigHash, [](Core& core, const protos::DefaultArgs&) {
      protos::ConfigHash answer;
      answer.set_hash(core.ConfigHash);
      return answer;
    });
    ClusterRoutes.On(Routes::PlayerEnterRoom, [](Core& core, const protos::EnterRoomArgs& args) {
      return core.PlayerEnterRoom(args);
    });
    ClusterRoutes.On(Routes::PlayerExitRoom, [](Core& core, const protos::PlayerExitArgs& args) {
      return core.PlayerExitRoom(args, core.ClusterCallId);
    });
    Cluster = JoinCluster(setup);
    std::lock_guard guard(Lock);  // the first request must wait until Server is set
    Matches.emplace(
        *Cluster,
        [this](const MatchSearch& search, const protos::FindMatchAnswer& match) {
          std::lock_guard guard(Lock);
          TellOfMatch(search, match);
        },
        [this](const std::string& playerId) {
          std::lock_guard guard(Lock);
          TellFriends(playerId);
        });
    Server = std::make_unique<QuentaServer>(*this, QuentaServer::Setup{.Address = setup.Address,
                                                                       .Port = setup.Port,
                                                                       .Certificate = setup.Certificate,
                                                                       .Key = setup.Key});
  }

  std::unique_ptr<QuentaCluster> JoinCluster(const Setup& setup) {
    std::variant<QuentaCluster::GrpcConfig, QuentaCluster::NatsConfig> transport =
        QuentaCluster::GrpcConfig{.Host = setup.ClusterHost, .Port = setup.ClusterPort};
    if (!setup.Nats.empty()) transport = QuentaCluster::NatsConfig{.Endpoint = setup.Nats};
    return std::make_unique<QuentaCluster>(
        *this, transport,
        QuentaCluster::SDConfig{
            .Endpoints = setup.Etcd, .EtcdPrefix = setup.EtcdPrefix, .Addresses = setup.MatchServers},
        QuentaCluster::Server{.Id = "backend-" + NewUuid(),
                              .Type = "metagame",
                              .Metadata = nlohmann::json{{"stack", setup.Stack}}.dump()});
  }

  static MetagameConfigCollection::Message Parse(const std::string& bytes) {
    auto config = std::make_unique<protos::ConfigGameInfo>();
    if (bytes.empty() || !config->ParseFromString(bytes))
      throw std::runtime_error(
          "The game configuration can't be read: expected the bytes of a ConfigGameInfo");
    return config;
  }

  // Answers the game over HTTP with the time and the game configuration by its hash, on a thread of its own.
  std::optional<std::string> FileAt(const std::string& path) const {
    if (path == "/") return std::to_string(Time.UtcMilliseconds() / 1000);
    if (path == "/hashes/" + ConfigHash) return Settings.GameConfig;
    return std::nullopt;
  }

  // Players

  Result Answer(Peer peer, const std::string& route, const std::string& payload) override {
    if (!Settings.Refusal.empty()) return Refused(Settings.Refusal, "");
    std::lock_guard guard(Lock);
    try {
      if (route == Routes::Authenticate.Name) return Authenticate(peer, payload);
      const auto player = LoggedIn.find(peer);
      if (player == LoggedIn.end()) return Refused(QuentaCodes::CANNOT_AUTHORIZE, "Log in first");
      return AnswerPlayer(player->second, route, payload);
    } catch (const WireError& error) {
      return Refused(QuentaCodes::CANNOT_AUTHORIZE, error.what());
    } catch (const RequestRefused& refusal) {
      LogWarning("Refused " + route + ": " + refusal.what());
      return Refused(refusal.Code, refusal.what());
    }
  }

  void OnDisconnected(Peer peer) override {
    std::lock_guard guard(Lock);
    LogOut(peer);
  }

  void LogOut(Peer peer) {
    const auto player = LoggedIn.find(peer);
    if (player == LoggedIn.end()) return;
    // Another device may be logged in with the account now.
    const std::string id = player->second;
    LoggedIn.erase(player);
    const auto online = Online.find(id);
    if (online == Online.end() || online->second != peer) return;
    Online.erase(online);
    Guarded([&] {
      if (auto record = Players.FindById(id)) {
        record->LastSeen = Now();
        Players.Save(*record);
      }
      TellFriends(id);
    });
  }

  int64_t Now() const { return Time.UtcMilliseconds() / 1000; }

  // Called when the player comes or leaves, and when it starts or ends a match.
  void TellFriends(const std::string& playerId) {
    const auto status = StatusOf(playerId, Online, *Matches);
    std::string profile;
    for (const auto& [other, relationship] : Players.RelationshipsOf(playerId)) {
      if (relationship != Relationship::Friends || !Online.contains(other)) continue;
      if (profile.empty()) profile = FriendProfileOf(Players, playerId, status).SerializeAsString();
      Push(other, Pushes::FriendStatusUpdated.Name, profile);
    }
  }

  // Does nothing if the player isn't online.
  void Push(const std::string& playerId, std::string_view route, std::string payload) {
    if (const auto online = Online.find(playerId); online != Online.end())
      Server->Push(online->second, std::string(route), std::move(payload));
  }

  void TellOfMatch(const MatchSearch& search, const protos::FindMatchAnswer& match) {
    if (Teams::Entry* team = Parties.ResetReadiness(search.TeamId)) {
      team->FoundMatch = match;
      for (const std::string& member : Teams::MemberIds(*team))
        Push(member, Pushes::TeamUpdated.Name, team->Team.SerializeAsString());
    }
    for (const std::string& player : search.PlayerIds) Push(player, search.Push, match.SerializeAsString());
  }

  Result AnswerPlayer(const std::string& playerId, const std::string& route, const std::string& payload) {
    PlayerStore::Transaction change(Players);
    auto record = Players.FindById(playerId);
    if (!record) return Refused(QuentaCodes::NOT_FOUND, "This player is gone");
    auto stored = StateOf(*record);
    PlayerCaches state(Config, Time, stored);
    PlayerRequest request{*record,         state,   stored,  Players, Online,  Draws,
                          Settings.Cheats, Parties, Network, Now(),   *Matches};
    RemoveAbsentMembers(request);
    Deliver(request);  // The others must hear of it even if this request is refused.
    auto answer = Routes.Answer(request, route, payload);
    if (!answer) return Refused(QuentaCodes::NOT_FOUND, "method not found " + route);
    Save(*record, state, stored);
    change.Commit();
    Deliver(request);
    return std::move(*answer);
  }

  // Sends what the request has pushed so far, and changes the searches.
  void Deliver(PlayerRequest& request) {
    for (PlayerRequest::PushedMessage& push : std::exchange(request.Pushed, {}))
      Push(push.PlayerId, push.Route, std::move(push.Payload));
    for (const std::string& team : std::exchange(request.TeamsNotReady, {})) Matches->EndSearch(team);
    for (MatchSearch& search : std::exchange(request.Searches, {})) Matches->Find(std::move(search));
  }

  // If the state can't be read, the request ends with an error, so that nothing is overwritten.
  static protos::AuthenticatePlayerAnswer StateOf(const PlayerRecord& record) {
    protos::AuthenticatePlayerAnswer state;
    if (!state.ParseFromString(record.State))
      throw std::runtime_error("the stored state of the player " + record.Id + " can't be read");
    return state;
  }

  void Save(PlayerRecord& record, const PlayerCaches& state, protos::AuthenticatePlayerAnswer& stored) {
    state.Write(stored);
    std::string bytes = stored.SerializeAsString();
    if (bytes == record.State) return;
    record.State = std::move(bytes);
    Players.Save(record);
  }

  Result Authenticate(Peer peer, const std::string& payload) {
    protos::AuthenticatePlayerArgs args;
    if (!args.ParseFromString(payload)) throw WireError("The login can't be read");
    PlayerStore::Transaction change(Players);
    protos::AuthenticatePlayerAnswer answer;
    std::string token;
    auto record = args.accesstoken().empty() ? std::nullopt : Players.FindByToken(args.accesstoken());
    if (args.accesstoken().empty()) {
      record = NewPlayer(args);
      token = Players.Add(*record);
    }
    if (!record) {
      answer.set_code(std::string(QuentaCodes::NOT_FOUND));
      return answer.SerializeAsString();
    }
    answer = StateOf(*record);
    const PlayerCaches state(Config, Time, answer);
    Rank(record->Id, state);  // earlier versions had no ranking
    RenewOffers(*answer.mutable_dataofferbundle(), state, Now(), Draws);
    record->State = answer.SerializeAsString();
    record->LastSeen = Now();
    Players.Save(*record);
    change.Commit();
    answer.set_code(std::string(token.empty() ? QuentaCodes::OK : QuentaCodes::CREATED));
    answer.set_token(token);
    answer.set_timestamputc(static_cast<uint64_t>(Now()));
    answer.set_confighash(ConfigHash);
    if (const auto match = Matches->MatchOf(record->Id)) {
      *answer.mutable_datamatchinfo() = *match;
    } else if (const auto* team = Parties.TeamOf(record->Id);
               team && Matches->Expects(record->Id, team->FoundMatch.matchid())) {
      answer.mutable_datamatchinfo()->set_matchid(team->FoundMatch.matchid());
      answer.mutable_datamatchinfo()->set_address(team->FoundMatch.address());
    }

    // Only one device can play an account at a time. The later one wins.
    if (const auto other = Online.find(record->Id); other != Online.end() && other->second != peer)
      Server->Kick(other->second);
    LogOut(peer);
    LoggedIn[peer] = record->Id;
    Online[record->Id] = peer;
    TellFriends(record->Id);
    return answer.SerializeAsString();
  }

  // Creates a player with the progress of its first run, or as if it had finished the first run.
  PlayerRecord NewPlayer(const protos::AuthenticatePlayerArgs& args) {
    const auto& run = args.syncplayer();
    const auto atMost = [](auto value, int32_t most) {
      return ClampTo<int32_t>(std::clamp<int64_t>(value, 0, most));
    };
    PlayerCaches state(Config, Time, {});
    state.Player.Name = IsPlayerName(run.name()) ? run.name() : "Player";
    state.Player.Locale = args.locale().size() <= 8 ? args.locale() : "XX";
    state.Player.UpdateTrophiesAndLeague(atMost(run.trophies(), FirstRunTrophies));
    state.Player.League = Config.LeagueConfig.GetLeagueForScore(state.Player.Trophies);
    state.Player.Gold =
        args.has_syncplayer() ? atMost(run.gold(), FirstRunGold) : TutorialConstants::InitialGold;
    state.Player.Gems =
        args.has_syncplayer() ? atMost(run.gems(), FirstRunGems) : TutorialConstants::InitialGems;
    state.Player.CompleteTutorial();

    const auto& starting = TutorialConstants::InitialCharacters;
    const bool isStarting =
        std::find(starting.begin(), starting.end(), run.selectedcharid()) != starting.end();
    state.Inventory.SelectedCharId = isStarting ? run.selectedcharid() : starting[0];
    state.GrantCharacter(state.Inventory.SelectedCharId, 1);
    state.Inventory.MarkCharNotNew(state.Inventory.SelectedCharId);
    if (args.has_syncplayer()) {  // the single upgrade in the tutorial
      state.Inventory.UpgradeCharacter(state.Inventory.SelectedCharId);
      state.Inventory.UpdateCharacterTrophies(state.Player.Trophies);
    }
    state.Chests.MatchChests.resize(MatchChestSlots);
    // The device doesn't report the chest from the last match of the first run.
    if (args.has_syncplayer())
      state.Chests.AddMatchChest(TutorialConstants::ChestReward, state.Player.League);

    protos::AuthenticatePlayerAnswer stored;
    state.Write(stored);
    PlayerRecord record{.Id = NewUuid()};
    stored.mutable_dataplayer()->set_id(record.Id);
    record.State = stored.SerializeAsString();
    return record;
  }

  // Match servers

  Result AnswerCluster(uint64_t id, const std::string& route, const std::string& payload) override {
    std::lock_guard guard(Lock);
    ClusterCallId = id;
    PlayerStore::Transaction change(Players);
    auto answer = ClusterRoutes.Answer(*this, route, payload);
    if (!answer) return Refused(QuentaCodes::NOT_FOUND, "method not found " + route);
    change.Commit();
    return std::move(*answer);
  }

  protos::GetPlayerProfileAnswer PlayerEnterRoom(const protos::EnterRoomArgs& args) {
    auto record = Players.FindByToken(args.parameter());
    if (!record) throw std::runtime_error("nobody has the token that a player showed to the match server");
    auto stored = StateOf(*record);
    PlayerCaches state(Config, Time, stored);
    if (!args.iscounted()) {
      record->OpenMatches++;
      Players.Save(*record);
    }

    protos::GetPlayerProfileAnswer profile;
    const MetagameCharacter& character = state.Inventory.GetSelectedCharacter();
    profile.set_id(record->Id);
    profile.set_name(state.Player.Name);
    profile.set_score(state.Player.Trophies);
    profile.set_char_(character.Id);
    profile.set_activecharscore(character.Trophies);
    profile.set_activecharlevel(character.Level);
    const bool hasRoom =
        state.Chests.SlotsWithChests() < static_cast<int32_t>(state.Chests.MatchChests.size());
    profile.mutable_nextchest()->set_type(NextChest(*record));
    profile.mutable_nextchest()->set_league(static_cast<uint32_t>(state.Player.League));
    profile.set_chestunitstowinreward(hasRoom ? std::max(0, ChestUnitsPerChest - record->ChestUnits) : -1);
    profile.set_maxgoldtowin(GoldLeftToday(*record, state));
    profile.set_goldtimefactor(Config.BattleConfig.GetGoldPerSecond(state.Player.League));
    for (const std::string& key : state.Loadouts.GetLoadoutByChar(character.Id).ItemKeys) {
      if (!state.Items.HasItem(key)) continue;
      auto& item = *profile.mutable_items()->add_items();
      item.set_key(key);
      item.set_level(state.Items.GetItem(key).Level);
    }
    return profile;
  }

  // The match server repeats a result with the same id until it is confirmed. A result doesn't say to which
  // match it belongs, and the results of two matches can arrive in any order. So one result counts for each
  // match that the player has entered.
  protos::PlayerExitAnswer PlayerExitRoom(const protos::PlayerExitArgs& args, uint64_t resultId) {
    auto record = Players.FindById(args.playerid());
    if (!record) throw std::runtime_error("no such player: " + args.playerid());
    auto stored = StateOf(*record);
    PlayerCaches state(Config, Time, stored);
    const bool isRepeated = resultId != 0 && Players.KnowsResult(resultId);
    if (!isRepeated && record->OpenMatches <= 0)
      LogWarning("A result of the player " + record->Id + " doesn't count: no match is open");
    if (!isRepeated && record->OpenMatches > 0) {
      record->OpenMatches--;
      ApplyResult(*record, state, args);
      state.Write(stored);
      record->State = stored.SerializeAsString();
      Players.Save(*record);
      if (resultId != 0) Players.AddResult(resultId, Time.UtcMilliseconds() / MillisecondsPerDay);
      Rank(record->Id, state);
    }
    protos::PlayerExitAnswer answer;
    answer.set_code(std::string(QuentaCodes::OK));
    answer.mutable_player()->set_id(record->Id);
    answer.mutable_player()->set_name(state.Player.Name);
    answer.mutable_player()->set_locale(state.Player.Locale);
    answer.mutable_player()->set_score(state.Player.Trophies);
    return answer;
  }

  void ApplyResult(PlayerRecord& record, PlayerCaches& state, const protos::PlayerExitArgs& result) {
    const int32_t gold = std::clamp(result.goldreceived(), 0, GoldLeftToday(record, state));
    record.GoldToday += gold;
    state.Player.EarnGold(gold);
    const int32_t league = state.Player.League;
    state.Player.UpdateTrophiesAndLeague(std::max(result.scoredelta(), -state.Player.Trophies));
    for (MetagameCharacter& character : state.Inventory.Characters)
      if (character.Id == result.char_())
        character.Trophies =
            ClampTo<int32_t>(std::max<int64_t>(0, int64_t{character.Trophies} + result.scoredelta()));

    if (result.receivechest()) {
      state.Chests.AddMatchChest(NextChest(record), league);
      record.ChestsWon++;
      record.ChestUnits = 0;
    } else {
      // Points beyond those for a chest are kept until the player gets the chest, which also needs a kill or
      // a free slot.
      record.ChestUnits = std::clamp(
          record.ChestUnits + std::clamp(result.chestunits(), 0, ChestUnitsPerChest), 0, ChestUnitsPerChest);
    }
  }

  void Rank(const std::string& playerId, const PlayerCaches& state) {
    Players.Rank("", {playerId, state.Player.Trophies});
    for (const MetagameCharacter& character : state.Inventory.Characters)
      Players.Rank(character.Id, {playerId, character.Trophies});
  }

  static const char* NextChest(const PlayerRecord& record) {
    return MatchChests[static_cast<size_t>(record.ChestsWon) % std::size(MatchChests)];
  }

  int32_t GoldLeftToday(PlayerRecord& record, const PlayerCaches& state) {
    const int64_t today = Time.UtcMilliseconds() / MillisecondsPerDay;
    if (record.GoldDay != today) {
      record.GoldDay = today;
      record.GoldToday = 0;
    }
    return std::max(0, Config.BattleConfig.GetMaxGoldPerDay(state.Player.League) - record.GoldToday);
  }

  const Setup Settings;
  const std::string ConfigHash;
  SystemTimeSource SystemTime;
  Clock Time{SystemTime};

  // Requests are answered one at a time. Each takes some microseconds.
  std::mutex Lock;
  MetagameConfigCollection Config;
  PlayerStore Players;
  const SocialNetworkFile Network;
  Teams Parties;
  RouteHandlers<PlayerRequest> Routes = PlayerRoutes();
  RouteHandlers<Core> ClusterRoutes;
  uint64_t ClusterCallId = 0;  // of the call that is being answered
  Random Draws{std::random_device()()};
  // A connection that will soon be closed because of another device is still logged in, but the player is
  // online through the later one.
  std::unordered_map<Peer, std::string> LoggedIn;  // the player's id
  OnlinePlayers Online;

  HttpServer Http{Settings.Address, Settings.HttpPort,
                  [this](const std::string& path) { return FileAt(path); }};
  // These must be destroyed first, beginning with the last one, because their calls use everything above.
  std::unique_ptr<QuentaCluster> Cluster;
  std::optional<MatchServers> Matches;
  std::unique_ptr<QuentaServer> Server;
};

Backend::Backend(const Setup& setup) : _core(std::make_unique<Core>(setup)) {}
Backend::~Backend() = default;

int Backend::Port() const {
  return _core->Server->Port();
}
int Backend::HttpPort() const {
  return _core->Http.Port();
}
int Backend::ClusterPort() const {
  return _core->Cluster->Port();
}
const std::string& Backend::ConfigHash() const {
  return _core->ConfigHash;
}

}  // namespace Skelder
