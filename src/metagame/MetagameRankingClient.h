#pragma once

#include <vector>

#include "metagame/MetagameClientQueue.h"

namespace protos {
class Player;
class PlayerPositionInRanking;
}  // namespace protos

namespace Skelder {

class MetagameRankingClient {
public:
  static constexpr int32_t PageSize = 100;
  using Page = std::vector<protos::Player>;  // starts with the best player
  using PageCallback = std::function<void(const Page&)>;
  using PositionCallback = std::function<void(const protos::PlayerPositionInRanking&)>;

  explicit MetagameRankingClient(MetagameClientQueue& queue) : _queue(queue) {}

  // Pages count from 0.
  void GetRankingPlayers(int32_t page, PageCallback success, CodeCallback failure = {}) const;
  void GetCharRanking(int32_t page, const std::string& character, PageCallback success,
                      CodeCallback failure = {}) const;
  // The player's own position. The rank is 0 if the player has none.
  void GetPositionInCharRanking(const std::string& character, PositionCallback success,
                                CodeCallback failure = {}) const;

private:
  MetagameClientQueue& _queue;
};

}  // namespace Skelder
