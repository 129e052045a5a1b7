#include "Commands.h"

#include <iostream>
#include <sstream>

#include "engine/HostAndPort.h"
#include "protocol/find_match_answer.pb.h"
#include "protocol/friend_request_push.pb.h"
#include "protocol/player.pb.h"
#include "protocol/player_position_in_ranking.pb.h"

namespace Skelder {

namespace {

constexpr auto Facebook = MetagameSyncProviderType::MetagameSyncProviderFacebook;

void Say(const std::string& text) {
  std::cout << text << std::endl;
}

std::string Describe(const Team& team) {
  constexpr const char* Statuses[] = {"ready", "not ready", "invited"};
  if (!team.IsValid()) return "no team";
  std::string text = "team " + team.Id + " (" + team.TeamGameMode + ")";
  for (const TeamMember& member : team.Members)
    text += ", " + member.Name + " " + Statuses[static_cast<size_t>(member.Status)];
  return text;
}

std::string Describe(const Rewards& rewards) {
  std::string text;
  for (const Reward& reward : rewards) text += " " + std::to_string(reward.Amount) + " " + reward.Type;
  return text;
}

std::string Describe(const ShopProduct& product) {
  return product.ProductId + (product.IsOfferBought ? " (bought)" : "") + ": " +
         (product.IsIap() ? "money" : std::to_string(product.BuyInfo ? product.BuyInfo->Price : 0)) + " " +
         (product.BuyInfo ? product.BuyInfo->Type : "") + " for" + Describe(product.Rewards);
}

}  // namespace

struct CommandTable {
  // The arguments of a command: the words after it. Missing ones are "".
  struct Call {
    Commands& Player;
    std::string First, Second, Third;

    MetagameClientFactory& Clients() const { return *Player._device.Factory; }
    const MetagameCacheCollection& Caches() const { return Clients().Caches; }
    TeamController& Team() const { return *Player._device.Team; }
    MetagameShopClient& Shop() const { return Clients().GetMetagameShopClient(); }
    MetagameSyncClient& Accounts() const { return *Player._accounts; }
  };
  struct Command {
    const char* Word;
    const char* Help;
    void (*Run)(const Call& call);
  };

  static Done Success(const std::string& what) {
    return [what] { Say(what); };
  }
  static CodeCallback Failure(const std::string& what) {
    return [what](const std::string& code) { Say(what + " refused: " + code); };
  }
  static Done TeamNow(const Call& call) {
    return [&team = call.Team()] { Say(Describe(team.ActualTeam())); };
  }

  static std::vector<ShopProduct> Products(const Call& call) {
    auto products = call.Caches().ShopCache->GetShopProductsList();
    if (const auto& primary = call.Caches().ShopCache->PrimaryOffer)
      products.push_back(primary->OfferProduct);
    return products;
  }

  static constexpr Command All[] = {
      {"me", "what the player has",
       [](const Call& call) {
         const auto& player = *call.Caches().PlayerCache;
         Say(player.PublicId() + " " + player.Name + ": gold " + std::to_string(player.Gold) + ", gems " +
             std::to_string(player.Gems) + ", trophies " + std::to_string(player.Trophies) + ", character " +
             call.Caches().InventoryCache->SelectedCharId);
       }},
      {"reload", "connects anew, which shows what the backend has",
       [](const Call& call) {
         auto& client = call.Clients().Client;
         client.IsConnected() ? client.ForceDisconnect() : client.Reconnect();
       }},
      {"name", "NAME",
       [](const Call& call) {
         call.Clients().GetPlayerClient().ChangePlayerName(call.First, Success("renamed"), Failure("name"));
       }},
      {"char", "ID: plays this character",
       [](const Call& call) {
         call.Clients().GetPlayerClient().ChangePlayerChar(call.First, Success("changed"), Failure("char"));
       }},
      {"everybody", "gets all characters, where the backend allows cheats",
       [](const Call& call) {
         call.Clients().GetInventoryClient().UnlockAllCharacters(Success("unlocked"),
                                                                 Success("not unlocked"));
       }},

      {"code", "the player's friend code",
       [](const Call& call) {
         call.Clients().GetFriendsClient().GetTag([](const std::string& tag) { Say("code " + tag); },
                                                  Failure("code"));
       }},
      {"friend", "CODE: asks that player to be a friend",
       [](const Call& call) {
         call.Clients().GetFriendsClient().InviteFriendByTag(
             call.First, [](const auto&) { Say("asked"); }, Failure("friend"));
       }},
      {"accept", "ID: of who asked",
       [](const Call& call) {
         call.Clients().GetFriendsClient().AcceptFriendRequest(call.First, Success("accepted"),
                                                               Failure("accept"));
       }},
      {"unfriend", "ID: ends a friendship, or declines",
       [](const Call& call) {
         call.Clients().GetFriendsClient().DeleteRelationship(call.First, Success("ended"),
                                                              Failure("unfriend"));
       }},
      {"friends", "loads and lists them",
       [](const Call& call) {
         call.Clients().GetFriendsClient().GetFriends(
             [friends = call.Caches().FriendsCache] {
               constexpr const char* Statuses[] = {"offline", "online", "in a match"};
               Say(std::to_string(friends->FriendsList().size()) + " friends");
               for (const FriendModel& each : friends->FriendsList())
                 Say("  " + each.Id + " " + each.Name + " " +
                     Statuses[static_cast<size_t>(each.OnlineStatus)]);
             },
             Failure("friends"));
       }},

      {"team", "asks for the team",
       [](const Call& call) { call.Team().RefreshActualTeam(TeamNow(call), Failure("team")); }},
      {"create", "a team, or shows the one there is",
       [](const Call& call) { call.Team().CreateTeam(TeamNow(call), Failure("team")); }},
      {"join", "CODE",
       [](const Call& call) { call.Team().JoinTeam(call.First, TeamNow(call), Failure("team")); }},
      {"leave", "the team", [](const Call& call) { call.Team().LeaveTeam(TeamNow(call), Failure("team")); }},
      {"invite", "ID: a friend to the team",
       [](const Call& call) {
         call.Team().InviteFriendToTeam(call.First, Success("invited"), Failure("team"));
       }},
      {"cancel", "ID: takes the invitation back",
       [](const Call& call) {
         call.Team().CancelTeamInvite(call.First, Success("cancelled"), Failure("team"));
       }},
      {"come", "accepts the invitation",
       [](const Call& call) { call.Team().AcceptTeamInvite(TeamNow(call), Failure("team")); }},
      {"stay", "rejects it",
       [](const Call& call) { call.Team().RejectTeamInvite(TeamNow(call), Failure("team")); }},
      {"solo", "the team's game mode",
       [](const Call& call) { call.Team().ChangeGameMode(GameMode::Solo, TeamNow(call), Failure("team")); }},
      {"duo", "the team's game mode",
       [](const Call& call) { call.Team().ChangeGameMode(GameMode::Duo, TeamNow(call), Failure("team")); }},
      {"ready", "once all are, the team looks for a match",
       [](const Call& call) { call.Team().SendReady(Success("ready"), Failure("team")); }},
      {"unready", "",
       [](const Call& call) { call.Team().SendNotReady(Success("not ready"), Failure("team")); }},

      {"play", "[MODE]: looks for a match alone, solo or duo",
       [](const Call& call) {
         call.Player._matchmaking->FindMatch(
             call.First.empty() ? "solo" : call.First,
             [&player = call.Player](const auto& match, const auto&) { player.Enter(match); },
             Failure("play"));
       }},
      {"exit", "the match",
       [](const Call& call) {
         call.Player._match.reset();
         Say("out of the match");
       }},

      {"shop", "fetches the offers and lists all that is sold",
       [](const Call& call) {
         call.Shop().FetchOffers(
             [call] {
               for (const ShopProduct& product : Products(call))
                 if (!product.IsOfferLocked()) Say("  " + Describe(product));
             },
             Failure("shop"));
       }},
      {"buy", "PRODUCT",
       [](const Call& call) {
         for (const ShopProduct& product : Products(call))
           if (product.ProductId == call.First)
             return call.Shop().Purchase(
                 "player", product,
                 [](const ShopProduct& bought, const EarnedRewards&) { Say("bought " + Describe(bought)); },
                 Failure("buy"));
         Say("the shop has no " + call.First);
       }},
      {"unlock", "SLOT: of a match chest",
       [](const Call& call) {
         call.Clients().GetChestClient().UnlockMatchChest(std::atoi(call.First.c_str()), Success("unlocking"),
                                                          Failure("unlock"));
       }},
      {"open", "SLOT: of a match chest, for gems; without one a chest that was bought",
       [](const Call& call) {
         const auto opened = [](const MetagameChestContent& content) {
           const auto count = [&](RewardCategory category) {
             return std::to_string(RewardsOf(content.Rewards, category).size());
           };
           Say("opened: gold " + std::to_string(GetGoldRewards(content.Rewards)) + ", characters " +
               count(RewardCategory::Character) + ", items " + count(RewardCategory::Item));
         };
         const auto client = call.Clients().GetChestClient();
         if (call.First.empty()) return client.OpenShopChest("", opened, Failure("open"));
         const int32_t slot = std::atoi(call.First.c_str());
         client.OpenMatchChest(slot, "", call.Caches().ChestCache->GetGemsPriceForChest(slot), opened,
                               Failure("open"));
       }},

      {"items", "",
       [](const Call& call) {
         for (const auto& [key, item] : call.Caches().ItemCache->Items)
           Say("  " + key + " level " + std::to_string(item.Level) + ", cards " +
               std::to_string(item.Amount));
       }},
      {"wear", "ITEM [INSTEAD]: with the character that is played",
       [](const Call& call) {
         const auto& charId = call.Caches().InventoryCache->SelectedCharId;
         const auto loadout = call.Caches().LoadoutCache->GetLoadoutByChar(charId);
         call.Clients().GetMetagameItemClient().SwapLoadoutItem(loadout.LoadoutId, call.Second, call.First,
                                                                Success("worn"), Failure("wear"));
       }},
      {"upgrade", "ITEM",
       [](const Call& call) {
         call.Clients().GetMetagameItemClient().UpgradeItemLevel(
             call.First, call.Caches().ItemCache->GetItem(call.First).UpgradeGoldCost, Success("upgraded"),
             Failure("upgrade"));
       }},

      {"top", "[CHARACTER]: the first page of the ranking",
       [](const Call& call) {
         const auto show = [](const MetagameRankingClient::Page& page) {
           Say(std::to_string(page.size()) + " ranked");
           for (const auto& player : page)
             Say("  " + std::to_string(player.rank()) + ". " + player.name() + " " +
                 std::to_string(player.score()));
         };
         const auto client = call.Clients().GetRankingClient();
         call.First.empty() ? client.GetRankingPlayers(0, show, Failure("top"))
                            : client.GetCharRanking(0, call.First, show, Failure("top"));
       }},
      {"rank", "CHARACTER: the player's own",
       [](const Call& call) {
         call.Clients().GetRankingClient().GetPositionInCharRanking(
             call.First,
             [](const auto& own) {
               Say("rank " + std::to_string(own.rank()) + " with " + std::to_string(own.score()));
             },
             Failure("rank"));
       }},

      {"link",
       "logs in to the social network and links the account; \"link over\" takes over one found there",
       [](const Call& call) {
         const bool takesOver = call.First == "over";
         call.Accounts().Login(
             Facebook,
             [call, takesOver] {
               call.Accounts().SyncAccount(
                   Facebook, {.Conflict =
                                  [call, takesOver](const PlayerRecoveryInfo& found) {
                                    Say("another account is linked: " + found.PublicId + " " + found.Name);
                                    if (takesOver && call.Accounts().RecoverAccount(found))
                                      Say("taken over: it plays from the next start on");
                                  },
                              .Success = [](const std::string&) { Say("was linked already"); },
                              .SuccessNewLink = [](const std::string&) { Say("linked"); },
                              .AlreadySynced = Success("the account is linked to someone else"),
                              .Failure = Success("link refused")});
             },
             Success("no login"), Success("login cancelled"));
       }},
  };
};

Commands::Commands(Device& device, std::string relay)
    : _device(device),
      _relay(std::move(relay)),
      _accounts(device.Factory->GetMetagameSyncClient()),
      _matchmaking(device.Factory->GetMatchmakingClient()) {
  TeamController& team = *device.Team;
  _news.push_back(device.Factory->GetFriendsClient().AddFriendRequestObserverCallback([](const auto& push) {
    Say("> " + push.requestor().id() + " " + push.requestor().name() + " wants to be a friend");
  }));
  _news.push_back(team.OnUpdateTeamCallback.Connect([&team] { Say("> " + Describe(team.ActualTeam())); }));
  _news.push_back(team.OnReceiveTeamInviteCallback.Connect(
      [&team] { Say("> invited to team " + team.ActualTeam().Id); }));
  _news.push_back(team.OnTeamMatchStartedCallback.Connect([this](const protos::FindMatchAnswer& match) {
    if (match.code() != QuentaCodes::OK) return Say("> no match for the team: " + match.code());
    Enter(match);
  }));
}

void Commands::Enter(const protos::FindMatchAnswer& match) {
  Say("> match " + match.matchid() + " at " + match.address());
  const HostAndPort server = HostAndPort::Parse(_relay.empty() ? match.address() : _relay);
  _match.reset();
  _match = std::make_unique<MatchPlayer>(
      server.Host, server.Port, PlayerCredentials{_device.Account.AccessToken(), _device.Account.PublicId()},
      match.matchid());
  _nextStep = std::chrono::steady_clock::now();
}

void Commands::Step() {
  constexpr auto Interval = std::chrono::microseconds(static_cast<int64_t>(Clock::FixedStepSeconds * 1e6));
  for (; _match && std::chrono::steady_clock::now() >= _nextStep; _nextStep += Interval) {
    _match->Step();
    const std::string now = _match->Error.empty() ? _match->Describe() : "out: " + _match->Error;
    if (std::exchange(_matchBefore, now) != now && !now.empty()) Say("> " + now);
    if (!_match->Error.empty()) _match.reset();
  }
}

void Commands::Run(const std::string& line) {
  std::istringstream words(line);
  std::string word;
  CommandTable::Call call{*this};
  if (!(words >> word >> call.First >> call.Second >> call.Third) && word.empty()) return;
  for (const auto& command : CommandTable::All) {
    if (word != command.Word) continue;
    Guarded([&] { command.Run(call); });
    return;
  }
  Say(word == "help" ? Help() : "unknown: " + word + "; \"help\" lists all words");
}

std::string Commands::Help() {
  std::string text;
  for (const auto& command : CommandTable::All)
    text += "  " + std::string(command.Word) + " " + command.Help + "\n";
  return text;
}

}  // namespace Skelder
