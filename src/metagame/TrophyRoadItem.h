#pragma once

#include <string>

#include "engine/Fields.h"
#include "metagame/Reward.h"

namespace Skelder {

enum class TrophyRoadItemType { Reward, League, Margin };
constexpr auto EnumTable(TrophyRoadItemType) {
  using enum TrophyRoadItemType;
  return EnumNames<TrophyRoadItemType>({{"Reward", Reward}, {"League", League}, {"Margin", Margin}});
}

// A step of the trophy road.
struct TrophyRoadItem {
  int League = 0;
  int Trophies = 0;  // the trophies that it needs
  TrophyRoadItemType Type = TrophyRoadItemType::Reward;
  Skelder::Rewards Rewards;
  bool WaitServerToCollect = false;  // whether a claim waits for the backend's answer before it is shown
  std::string NewCharId;             // the character that this step unlocks

  void SetNewChar(std::string charId) {
    NewCharId = std::move(charId);
    WaitServerToCollect = true;
  }
};

}  // namespace Skelder
