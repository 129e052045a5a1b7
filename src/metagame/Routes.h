#pragma once

#include <string_view>
#include <tuple>

#include "protocol/QuentaCodes.h"

// All messages between clients and the backend. The client, the offline backend and the real backend take
// names, types and rules from this table.
//
// A request is sent
//   Queued    in order: each one waits for the answer to the last one
//   OffQueue  at once, beside the queue
//   Direct    at once, without the queue, as the login needs it
// If it fails, Handled drops the connection, so that the reload restores the backend's state. NotHandled
// leaves the connection as it is. The code of an answer decides whether it is a success: Ok accepts only
// "QZR-200", Registered also "QZR-201", and Lenient also an answer without a code.

// clang-format off
#define SKELDER_ROUTES(X)                                                                                                                                                      \
  X(Authenticate,               "metagame.playerHandler.authenticate",               Direct,   NotHandled, Registered, AuthenticatePlayerArgs,  AuthenticatePlayerAnswer)      \
  X(HealthCheck,                "metagame.playerHandler.healthCheck",                Direct,   NotHandled, Lenient,    DefaultArgs,             DefaultAnswer)                 \
  X(GetRoomsForPing,            "metagame.matchmakingHandler.getRoomsForPing",       Direct,   NotHandled, Lenient,    DefaultArgs,             GetRoomsForPingAnswer)         \
  X(ChangeName,                 "metagame.playerHandler.changeName",                 Queued,   Handled,    Ok,         DefaultArgs,             DefaultAnswer)                 \
  X(ChangeChar,                 "metagame.playerHandler.changeChar",                 Queued,   Handled,    Ok,         DefaultArgs,             DefaultAnswer)                 \
  X(ExchangeGems,               "metagame.playerHandler.exchangeGems",               Queued,   Handled,    Ok,         ExchangeGemsArgs,        DefaultAnswer)                 \
  X(ClaimReward,                "metagame.trophyRoadHandler.claimReward",            OffQueue, Handled,    Ok,         DefaultArgs,             PurchaseAnswer)                \
  X(UpgradeCharacterLevel,      "metagame.characterHandler.upgradeCharacterLevel",   Queued,   Handled,    Ok,         DefaultArgs,             DefaultAnswer)                 \
  X(MarkCharNotNew,             "metagame.characterHandler.markCharNotNew",          OffQueue, Handled,    Lenient,    DefaultArgs,             DefaultAnswer)                 \
  X(UnlockAllCharacters,        "metagame.cheatsHandler.unlockAllCharacters",        Queued,   Handled,    Lenient,    DefaultArgs,             DefaultAnswer)                 \
  X(UpgradeItemLevel,           "metagame.playerItemHandler.upgradeItemLevel",       Queued,   Handled,    Ok,         DefaultArgs,             DefaultAnswer)                 \
  X(SwapLoadoutItems,           "metagame.playerItemHandler.swapLoadoutItems",       Queued,   Handled,    Ok,         SwapLoadoutItemsArgs,    DefaultAnswer)                 \
  X(MarkItemNotNew,             "metagame.playerItemHandler.markNotNew",             OffQueue, Handled,    Lenient,    DefaultArgs,             DefaultAnswer)                 \
  X(GetLoadouts,                "metagame.playerHandler.getLoadouts",                Queued,   Handled,    Ok,         DefaultArgs,             GetLoadoutsAnswer)             \
  X(UnlockAllItems,             "metagame.cheatsHandler.unlockAllItems",             Queued,   Handled,    Lenient,    DefaultArgs,             DefaultAnswer)                 \
  X(StartUnlocking,             "metagame.chestHandler.startUnlocking",              Queued,   Handled,    Lenient,    DefaultInt32Args,        DefaultAnswer)                 \
  X(OpenMatchChest,             "metagame.chestHandler.openMatchChest",              Queued,   Handled,    Lenient,    OpenChestArgs,           OpenChestAnswer)               \
  X(OpenShopChest,              "metagame.chestHandler.openShopChest",               Queued,   Handled,    Lenient,    OpenChestArgs,           OpenChestAnswer)               \
  X(GetOfferBundle,             "metagame.offerHandler.getOfferBundle",              Queued,   Handled,    Lenient,    DefaultArgs,             GetOfferBundleAnswer)          \
  X(PurchaseOffer,              "metagame.offerHandler.purchaseOffer",               Queued,   Handled,    Lenient,    PurchaseOfferArgs,       PurchaseAnswer)                \
  X(Purchase,                   "metagame.shopHandler.purchase",                     Queued,   Handled,    Lenient,    PurchaseArgs,            PurchaseAnswer)                \
  X(ReportSale,                 "metagame.cheatsHandler.reportSale",                 Queued,   Handled,    Ok,         ReportSaleArgs,          PurchaseAnswer)                \
  X(GetRelationships,           "metagame.friendHandler.getRelationships",           OffQueue, Handled,    Lenient,    GetRelationshipsArgs,    GetRelationshipsResponse)      \
  X(CreateFriendTag,            "metagame.friendHandler.createFriendTag",            OffQueue, Handled,    Lenient,    DefaultArgs,             CreateFriendTagResponse)       \
  X(UseFriendTag,               "metagame.friendHandler.useFriendTag",               OffQueue, NotHandled, Lenient,    UseFriendTagArgs,        FriendProfile)                 \
  X(AcceptFriendRequest,        "metagame.friendHandler.acceptFriendRequest",        OffQueue, Handled,    Lenient,    AcceptFriendRequestArgs, DefaultAnswer)                 \
  X(DeleteRelationship,         "metagame.friendHandler.deleteRelationship",         OffQueue, Handled,    Lenient,    DeleteRelationshipArgs,  DefaultAnswer)                 \
  X(CreateTeam,                 "metagame.teamHandler.create",                       Queued,   NotHandled, Lenient,    CreateTeamArgs,          TeamStatusResponse)            \
  X(GetCurrentTeam,             "metagame.teamHandler.getCurrentTeam",               Queued,   NotHandled, Lenient,    DefaultArgs,             TeamStatusResponse)            \
  X(JoinTeam,                   "metagame.teamHandler.join",                         Queued,   NotHandled, Lenient,    JoinTeamArgs,            TeamStatusResponse)            \
  X(LeaveTeam,                  "metagame.teamHandler.leave",                        Queued,   NotHandled, Lenient,    DefaultArgs,             DefaultAnswer)                 \
  X(InviteFriendToTeam,         "metagame.teamHandler.inviteFriend",                 Queued,   NotHandled, Lenient,    InviteFriendToTeamArgs,  DefaultAnswer)                 \
  X(AcceptTeamInvite,           "metagame.teamHandler.acceptInvite",                 Queued,   NotHandled, Lenient,    DefaultArgs,             TeamStatusResponse)            \
  X(RejectTeamInvite,           "metagame.teamHandler.rejectInvite",                 Queued,   NotHandled, Lenient,    DefaultArgs,             TeamStatusResponse)            \
  X(CancelTeamInvite,           "metagame.teamHandler.cancelInvite",                 Queued,   NotHandled, Lenient,    CancelFriendInvite,      TeamStatusResponse)            \
  X(SetGameMode,                "metagame.teamHandler.setGameMode",                  Queued,   NotHandled, Lenient,    SetGameModeArgs,         DefaultAnswer)                 \
  X(SetStatusReady,             "metagame.teamHandler.setStatusReady",               Queued,   NotHandled, Lenient,    DefaultArgs,             DefaultAnswer)                 \
  X(SetStatusNotReady,          "metagame.teamHandler.setStatusNotReady",            Queued,   NotHandled, Lenient,    DefaultArgs,             DefaultAnswer)                 \
  X(FindMatch,                  "metagame.matchmakingHandler.findMatch",             Queued,   NotHandled, Ok,         FindMatchArgs,           DefaultAnswer)                 \
  X(GetPlayerWithProviderID,    "metagame.accountHandler.getPlayerWithProviderID",   OffQueue, NotHandled, Lenient,    ProviderArgs,            ProviderResponse)              \
  X(LinkAccount,                "metagame.accountHandler.linkAccount",               OffQueue, NotHandled, Lenient,    ProviderArgs,            DefaultAnswer)                 \
  X(GetTopGlobal,               "metagame.rankingHandler.getTopGlobal",              OffQueue, Handled,    Ok,         GetTopGlobalArgs,        GetTopGlobalAnswer)            \
  X(GetTopChar,                 "metagame.rankingHandler.getTopChar",                OffQueue, Handled,    Ok,         GetTopCharArgs,          GetTopGlobalAnswer)            \
  X(GetPositionInCharRanking,   "metagame.rankingHandler.getPositionInCharRanking",  OffQueue, Handled,    Ok,         DefaultArgs,             PlayerPositionInRanking)

// Only the offline backend answers these.
#define SKELDER_LOCAL_ROUTES(X)                                                                                                                                                \
  X(CompleteTutorialStep,       "local.playerHandler.completeTutorialStep",          Queued,   Handled,    Ok,         DefaultArgs,             DefaultAnswer)                 \
  X(CompleteTutorial,           "local.cheatsHandler.completeTutorial",              Queued,   Handled,    Ok,         DefaultArgs,             DefaultAnswer)

// The match server calls these on the backend.
#define SKELDER_CLUSTER_ROUTES(X)                                                                                                                                              \
  X(GetGameConfigHash,          "metagame.playerRemote.getGameConfigHash",           Direct,   NotHandled, Lenient,    DefaultArgs,             ConfigHash)                    \
  X(PlayerEnterRoom,            "metagame.playerRemote.playerEnterRoom",             Direct,   NotHandled, Lenient,    EnterRoomArgs,           GetPlayerProfileAnswer)        \
  X(PlayerExitRoom,             "metagame.matchRemote.playerExitRoom",               Direct,   NotHandled, Ok,         PlayerExitArgs,          PlayerExitAnswer)

// The backend calls these on a match server.
#define SKELDER_ROOM_ROUTES(X)                                                                                                                                                 \
  X(GetRoomMatch,               "game.roomRemote.getmatch",                          Direct,   NotHandled, Lenient,    DefaultArgs,             RoomMatch)                     \
  X(AuthorizeTeam,              "game.roomRemote.authorizeteam",                     Direct,   NotHandled, Ok,         AuthorizeTeamArgs,       AuthorizeTeamAnswer)

// Messages that the backend sends by itself.
#define SKELDER_PUSHES(X)                                                                      \
  X(FriendRequested,            "metagame.friendHandler.createFriendRequest",   FriendRequestPush) \
  X(FriendAccepted,             "metagame.friendHandler.acceptFriendRequest",   FriendAcceptPush)  \
  X(FriendStatusUpdated,        "metagame.friendHandler.friendStatusUpdated",   FriendProfile)     \
  X(TeamMemberChangedChar,      "metagame.teamHandler.changeChar",              ChangeCharPush)    \
  X(TeamUpdated,                "metagame.teamHandler.updateTeam",              Team)              \
  X(TeamInvited,                "metagame.teamHandler.teamInvite",              TeamInvitePush)    \
  X(TeamInvalidated,            "metagame.teamHandler.invalidateTeam",          DefaultAnswer)     \
  X(TeamMatchFound,             "metagame.matchmakingHandler.findTeamMatch",    FindMatchAnswer)   \
  X(MatchFound,                 "metagame.matchmakingHandler.findMatch",        FindMatchAnswer)
// clang-format on

namespace protos {
#define DECLARE(name, route, sent, handled, judged, request, answer) \
  class request;                                                     \
  class answer;
SKELDER_ROUTES(DECLARE)
SKELDER_LOCAL_ROUTES(DECLARE)
SKELDER_CLUSTER_ROUTES(DECLARE)
SKELDER_ROOM_ROUTES(DECLARE)
#undef DECLARE
#define DECLARE(name, route, message) class message;
SKELDER_PUSHES(DECLARE)
#undef DECLARE
}  // namespace protos

namespace Skelder {

enum class Sending { Direct, Queued, OffQueue };
enum class Failing { NotHandled, Handled };
enum class Judging { Ok, Registered, Lenient };

struct RouteRules {
  std::string_view Name;
  Sending Sent = Sending::Direct;
  Failing Failures = Failing::NotHandled;
  Judging Judged = Judging::Lenient;
};

template <class RequestMessage, class AnswerMessage>
struct MetagameRoute : RouteRules {
  using Request = RequestMessage;
  using Answer = AnswerMessage;
};

template <class PushMessage>
struct PushRoute {
  using Message = PushMessage;
  std::string_view Name;
};

namespace Routes {
#define DEFINE(name, route, sent, handled, judged, request, answer)     \
  inline constexpr MetagameRoute<protos::request, protos::answer> name{ \
      {route, Sending::sent, Failing::handled, Judging::judged}};
SKELDER_ROUTES(DEFINE)
SKELDER_LOCAL_ROUTES(DEFINE)
SKELDER_CLUSTER_ROUTES(DEFINE)
SKELDER_ROOM_ROUTES(DEFINE)
#undef DEFINE

// All requests of clients to the backend.
inline constexpr RouteRules All[] = {
#define LIST(name, route, sent, handled, judged, request, answer) name,
    SKELDER_ROUTES(LIST)
#undef LIST
};
}  // namespace Routes

namespace Pushes {
#define DEFINE(name, route, message) inline constexpr PushRoute<protos::message> name{route};
SKELDER_PUSHES(DEFINE)
#undef DEFINE
}  // namespace Pushes

}  // namespace Skelder
