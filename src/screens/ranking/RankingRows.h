#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Skelder {

// A player in a ranking.
struct RankingRow {
  std::string PlayerId, Name;
  int32_t Rank = 0;  // starts at 1; 0 means no place
  int32_t Points = 0;
};
using RankingRows = std::vector<RankingRow>;

// Returns the index of the player's row, or the number of rows if it isn't there.
size_t FindPlayer(const RankingRows& rows, const std::string& playerId);

// Returns the scroll position at which the row is visible: 1 is the top of the list, and 0 the end.
float ScrollPositionOf(size_t row, size_t rows);

}  // namespace Skelder
