/*
 * Works out positions and shares on the road from the list of entries and the player's trophies.
 * Margins only add height: NextStop skips them, and the other functions build on the stops that it
 * finds. The entries have to be in order of trophies from the bottom up, since the searches take
 * the first match.
 */
#include "screens/road/TrophyRoadPlan.h"

#include <algorithm>

namespace Skelder {

namespace {
// Where the bar's parts begin and end, as shares of its width
constexpr float Left = 0.35f, Right = 1 - Left;

// One number stands for all claims, so steps count as claimed from the bottom up. With 120
// trophies and 50 claimed, the step at 100 waits, but those at 50 and 150 don't.
bool Waits(const TrophyRoadItem& item, const RoadProgress& player) {
  return item.Type == TrophyRoadItemType::Reward && player.Trophies >= item.Trophies &&
         player.Claimed < item.Trophies;
}
}  // namespace

std::optional<size_t> NextStop(const TrophyRoadItems& road, size_t index) {
  for (size_t next = index + 1; next < road.size(); next++)
    if (road[next].Type != TrophyRoadItemType::Margin) return next;
  return std::nullopt;
}

float ShareOfWay(int32_t trophies, int32_t from, int32_t to) {
  if (to <= from) return trophies >= to ? 1 : 0;
  return std::clamp(static_cast<float>(trophies - from) / static_cast<float>(to - from), 0.f, 1.f);
}

size_t CurrentRoadIndex(const TrophyRoadItems& road, const RoadProgress& player) {
  // Stays the answer when no stretch holds the player, for example beyond the last stop. For an
  // empty road, the 0 is not a valid index.
  size_t current = road.empty() ? 0 : road.size() - 1;
  for (size_t i = 0; i < road.size(); i++) {
    if (road[i].Type == TrophyRoadItemType::Margin) continue;
    if (Waits(road[i], player)) return i;
    const auto next = NextStop(road, i);
    // With stops at 100 and 150, a player with 149 is at the first and one with 150 at the second.
    if (next && player.Trophies >= road[i].Trophies && player.Trophies < road[*next].Trophies) current = i;
  }
  return current;
}

float ShareToNextStop(const TrophyRoadItems& road, const RoadProgress& player) {
  const size_t current = CurrentRoadIndex(road, player);
  const auto next = NextStop(road, current);
  // `next` is tested first, which also keeps an empty road from being indexed.
  if (!next || Waits(road[current], player)) return 0;
  return ShareOfWay(player.Trophies, road[current].Trophies, road[*next].Trophies);
}

bool IsOnTheRight(const TrophyRoadItems& road, size_t index) {
  const auto stopsBelow =
      std::count_if(road.begin(), road.begin() + static_cast<ptrdiff_t>(index),
                    [](const TrophyRoadItem& item) { return item.Type != TrophyRoadItemType::Margin; });
  return stopsBelow % 2 == 1;
}

std::optional<RoadStretch> StretchAbove(const TrophyRoadItems& road, size_t index, const RoadProgress& player,
                                        const RoadHeights& heights) {
  const auto next = NextStop(road, index);
  if (!next) return std::nullopt;
  const TrophyRoadItem &from = road[index], &to = road[*next];
  const auto margins = static_cast<float>(*next - index - 1);
  const RoadHeight &lower = heights.at(from.Type), &upper = heights.at(to.Type);
  RoadStretch stretch{.Next = *next};
  // An entry of 300 with its mark at 100, two margins of 50 and an upper mark at 120 give 200 +
  // 100 + 120 = 420. The map needs a height for margins even if there are none between the stops,
  // because `at` throws without it.
  stretch.Height =
      lower.Entry - lower.Mark + margins * heights.at(TrophyRoadItemType::Margin).Entry + upper.Mark;
  if (from.League < to.League) stretch.ShareInNextLeague = upper.Mark / stretch.Height;
  stretch.Achieved = ShareOfWay(player.Trophies, from.Trophies, to.Trophies);
  // Keeps the best share from falling below the current one, even if MaxTrophies is behind
  // Trophies.
  stretch.BestEver = std::max(stretch.Achieved, ShareOfWay(player.MaxTrophies, from.Trophies, to.Trophies));
  stretch.Bottom = IsOnTheRight(road, index) ? Right : Left;
  stretch.Top = 1 - stretch.Bottom;
  // The upper end belongs to the stretch and the lower one doesn't, so a player exactly at a stop
  // appears on one stretch, the one below it.
  stretch.HasPlayer = from.Trophies < player.Trophies && player.Trophies <= to.Trophies;
  stretch.EndsAtLeague = to.Type == TrophyRoadItemType::League;
  return stretch;
}

std::string CharacterOf(const TrophyRoadItem& step, const Reward& reward) {
  if (reward.Category != RewardCategory::Character || reward.Type == "unlocked") return "";
  return step.NewCharId.empty() ? reward.Type : step.NewCharId;
}

}  // namespace Skelder
