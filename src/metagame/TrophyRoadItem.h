#pragma once

#include <string>

#include "metagame/Reward.h"

namespace Skelder {

enum class TrophyRoadItemType { Reward, League, Margin };

// One entry of the trophy road.
struct TrophyRoadItem {
  int League = 0;
  int Trophies = 0;  // where it stands on the road
  TrophyRoadItemType Type = TrophyRoadItemType::Reward;
  Skelder::Rewards Rewards;
  bool WaitServerToCollect = false;  // a claim is shown after the backend's answer
  std::string NewCharId;             // the character that it unlocks

  void SetNewChar(std::string charId) {
    NewCharId = std::move(charId);
    WaitServerToCollect = true;
  }
};

}  // namespace Skelder
