#pragma once

#include <map>
#include <optional>
#include <vector>

#include "metagame/TrophyRoadItem.h"

// Calculates what the trophy road shows, as functions without state.
namespace Skelder {

using TrophyRoadItems = std::vector<TrophyRoadItem>;

struct RoadProgress {
  int32_t Trophies = 0, MaxTrophies = 0;
  int32_t Claimed = 0;  // the trophies of the last step that was claimed
};

struct RoadHeight {
  float Entry = 0;
  float Mark = 0;  // from the lower edge of the entry to its mark on the progress bar
};
using RoadHeights = std::map<TrophyRoadItemType, RoadHeight>;

// Returns the next step or league above an entry, or nothing.
std::optional<size_t> NextStop(const TrophyRoadItems& road, size_t index);

// Returns which share of the way from `from` to `to` is done. If both are equal, returns 1 when they are
// reached.
float ShareOfWay(int32_t trophies, int32_t from, int32_t to);

// Returns the entry at which the road opens: that of the lowest reward that can be claimed, or the one from
// which the player is on its way to the next.
size_t CurrentRoadIndex(const TrophyRoadItems& road, const RoadProgress& player);
// Returns which share of this way is done. Returns 0 if a reward can be claimed.
float ShareToNextStop(const TrophyRoadItems& road, const RoadProgress& player);

// The part of the progress bar from an entry's mark to the next one.
struct RoadStretch {
  size_t Next = 0;
  float Height = 0;
  float ShareInNextLeague = 0;       // at its upper end
  float Achieved = 0, BestEver = 0;  // as shares of its height
  float Bottom = 0, Top = 0;         // the places of its ends, as shares of its width
  bool HasPlayer = false;
  bool EndsAtLeague = false;
};
// The marks and rewards of the entries are to the left and right of the middle in turn.
bool IsOnTheRight(const TrophyRoadItems& road, size_t index);
// Returns nothing for the last step.
std::optional<RoadStretch> StretchAbove(const TrophyRoadItems& road, size_t index, const RoadProgress& player,
                                        const RoadHeights& heights);

// Returns the character that is shown for a reward: the one that it names, or the one that the player gets
// there. Returns "" for cards of a character that the player can choose.
std::string CharacterOf(const TrophyRoadItem& step, const Reward& reward);

}  // namespace Skelder
