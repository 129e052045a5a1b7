#include "screens/ranking/RankingRows.h"

#include <algorithm>

namespace Skelder {

size_t FindPlayer(const RankingRows& rows, const std::string& playerId) {
  return static_cast<size_t>(std::ranges::find(rows, playerId, &RankingRow::PlayerId) - rows.begin());
}

float ScrollPositionOf(size_t row, size_t rows) {
  if (row >= rows) return 1;
  return rows == 1 ? 1 : 1 - static_cast<float>(row) / static_cast<float>(rows - 1);
}

}  // namespace Skelder
