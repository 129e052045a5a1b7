#pragma once

#include <optional>
#include <vector>

#include "engine/Fields.h"
#include "metagame/TrophyRoadItem.h"

// What the trophy road shows of a player, as functions on plain data.
namespace Skelder {

using TrophyRoadItems = std::vector<TrophyRoadItem>;

struct RoadProgress {
  int32_t Trophies = 0, MaxTrophies = 0;
  int32_t Claimed = 0;  // the trophies of the last claimed step
};

// The heights of the road's entries, and of each entry's mark above its lower edge.
struct RoadHeights {
  float Reward = 0, League = 0, Margin = 0;
  float RewardMark = 0, LeagueMark = 0;

  float Of(TrophyRoadItemType type) const {
    return type == TrophyRoadItemType::Reward ? Reward : type == TrophyRoadItemType::League ? League : Margin;
  }
  float MarkOf(TrophyRoadItemType type) const {
    return type == TrophyRoadItemType::League ? LeagueMark : RewardMark;
  }
  static constexpr auto Fields =
      FieldList(Field("Reward", &RoadHeights::Reward), Field("League", &RoadHeights::League),
                Field("Margin", &RoadHeights::Margin), Field("RewardMark", &RoadHeights::RewardMark),
                Field("LeagueMark", &RoadHeights::LeagueMark));
};

// The next step or league above an entry, if any.
std::optional<size_t> NextStop(const TrophyRoadItems& road, size_t index);

// How much of the way from one number of trophies to another is done. Without any way between them, all of it
// is done once both are reached.
float ShareOfWay(int32_t trophies, int32_t from, int32_t to);

// Where the road opens: at the lowest reward that waits, or else at the entry from which the player is on the
// way to the next one.
size_t CurrentRoadIndex(const TrophyRoadItems& road, const RoadProgress& player);
// How far on that way the player is. 0 while a reward waits.
float ShareToNextStop(const TrophyRoadItems& road, const RoadProgress& player);

// The part of the progress bar that leads from an entry's mark to the next one's.
struct RoadStretch {
  size_t Next = 0;
  float Height = 0;
  float ShareInNextLeague = 0;       // at its top
  float Achieved = 0, BestEver = 0;  // shares of its height
  float Bottom = 0, Top = 0;         // where its ends lie, as shares of its width
  bool HasPlayer = false;
  bool EndsAtLeague = false;
};
// An entry's mark stands to the left or right of the road's middle, in turn, and its rewards on the same
// side.
bool IsOnTheRight(const TrophyRoadItems& road, size_t index);
// None above the last step.
std::optional<RoadStretch> StretchAbove(const TrophyRoadItems& road, size_t index, const RoadProgress& player,
                                        const RoadHeights& heights);

// The character that stands on a step for a reward: the one it names, or the one that the player gets there.
// None for cards of a character that the player picks elsewhere.
std::string CharacterOf(const TrophyRoadItem& step, const Reward& reward);

}  // namespace Skelder
