#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/World.h"
#include "match/MatchRefereeObserver.h"
#include "match/MatchTypes.h"

namespace Skelder {

class GameNetworkServer;

// The facts from which CalculateResult works out a player's result.
struct MatchStanding {
  size_t AliveTeams = 0, Guards = 0;  // without whoever has just died
  bool IsWinner = false;
  uint8_t Kills = 0;
  int32_t SecondsSurvived = 0;
  int32_t TrophiesDelta = 0;
  std::vector<std::string> TeamChars;

  // The backend limits how much this player can still win today.
  int32_t MaxGoldToWin = 0;
  float GoldTimeFactor = 0;            // gold for each second
  int32_t ChestUnitsToWinReward = -1;  // negative: no chest
  std::string NextChest;
};

// A player's result: what the player is told, and what the backend books.
struct MatchResult {
  MatchEndedStruct Told;
  bool ReceiveChest = false;
  int32_t ChestUnits = 0;
};

// The points towards the next chest, by place and kills.
using ChestPointsRule = std::function<int32_t(int32_t placement, int32_t kills)>;

MatchResult CalculateResult(MatchType type, const MatchStanding& standing,
                            const ChestPointsRule& chestPoints);

// Results on their way to the backend. Each is repeated until the backend has acknowledged it, and booked
// once.
class ResultReports {
public:
  struct UpdateScoreData {
    std::string PlayerId, CharId;
    MatchResult Result;
  };
  // The reports end with `owner`.
  void Send(Component& owner, std::shared_ptr<GameNetworkServer> server, UpdateScoreData data);
  bool AllAcknowledged() const { return *_pending == 0; }

private:
  static Routine Report(std::shared_ptr<GameNetworkServer> server, UpdateScoreData data,
                        std::shared_ptr<int> pending);
  std::shared_ptr<int> _pending = std::make_shared<int>(0);
};

}  // namespace Skelder
