#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Skelder {

// One player of a ranking, as its list shows them.
struct RankingRow {
  std::string PlayerId, Name;
  int32_t Rank = 0;  // from 1; 0 without a place
  int32_t Points = 0;
};
using RankingRows = std::vector<RankingRow>;

// Which row is the player's own, or the number of rows.
size_t FindPlayer(const RankingRows& rows, const std::string& playerId);

// Where a list stands that shows the row: 1 is its top, 0 its end.
float ScrollPositionOf(size_t row, size_t rows);

}  // namespace Skelder
