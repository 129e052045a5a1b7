#include "match/MatchResults.h"

#include <algorithm>

#include "engine/LogLimit.h"
#include "net/GameNetworkServer.h"
#include "protocol/QuentaCodes.h"
#include "protocol/player_exit_answer.pb.h"
#include "protocol/player_exit_args.pb.h"

namespace Skelder {

MatchResult CalculateResult(MatchType type, const MatchStanding& standing,
                            const ChestPointsRule& chestPoints) {
  MatchResult result;
  MatchEndedStruct& told = result.Told;
  const auto rank = static_cast<int32_t>(standing.AliveTeams + standing.Guards + (standing.IsWinner ? 0 : 1));
  told.RankPosition = ClampTo<uint8_t>(rank);
  told.Kills = standing.Kills;
  told.TrophiesDelta = ClampTo<int16_t>(standing.TrophiesDelta);
  told.TeamChars = standing.TeamChars;
  told.TimeSurvivedInSeconds = standing.SecondsSurvived;
  const float gold = std::min(static_cast<float>(standing.MaxGoldToWin),
                              standing.GoldTimeFactor * static_cast<float>(standing.SecondsSurvived));
  told.Gold = Truncate<int16_t>(gold);

  result.ChestUnits = chestPoints ? chestPoints(rank, standing.Kills) : 0;
  const bool enough =
      standing.ChestUnitsToWinReward >= 0 && result.ChestUnits >= standing.ChestUnitsToWinReward;
  result.ReceiveChest = enough && standing.Kills > 0;
  if (enough) told.Chest = result.ReceiveChest ? standing.NextChest : std::string(ChestNeedsKill);

  if (CloseableMatch(type)) {
    told.TrophiesDelta = told.Gold = 0;
    told.Chest = "";
  } else if (type == MatchType::TutorialMatch) {
    told.TrophiesDelta = 42;
    told.Gold = 50;
    told.Chest = "tutorial";
  }
  return result;
}

void ResultReports::Send(Component& owner, std::shared_ptr<GameNetworkServer> server, UpdateScoreData data) {
  ++*_pending;
  owner.StartRoutine(Report(std::move(server), std::move(data), _pending));
}

Routine ResultReports::Report(std::shared_ptr<GameNetworkServer> server, UpdateScoreData data,
                              std::shared_ptr<int> pending) {
  const Route route{"metagame", "matchRemote", "playerExitRoom"};
  constexpr double untilRepeated = 2;
  protos::PlayerExitArgs args;
  args.set_playerid(data.PlayerId);
  args.set_char_(data.CharId);
  args.set_receivechest(data.Result.ReceiveChest);
  args.set_chestunits(data.Result.ChestUnits);
  args.set_goldreceived(data.Result.Told.Gold);
  args.set_scoredelta(data.Result.Told.TrophiesDelta);
  const std::string request = args.SerializeAsString();
  const uint64_t callId = NewCallId();
  static LogLimit failures;  // All results of a match wait for the same backends.
  for (;;) {
    ClusterReply reply = co_await server->GetQuentaClusterInterface().RPC(route, request, callId);
    auto answer = ReadReply<protos::PlayerExitAnswer>(route, reply);
    if (answer && answer->code() == QuentaCodes::OK) break;
    failures.Log(LogWarning, "The result of " + data.PlayerId + " isn't booked yet" +
                                 (answer ? ": the backend says " + answer->code() : ""));
    co_await Seconds(untilRepeated);
  }
  --*pending;
}

}  // namespace Skelder
