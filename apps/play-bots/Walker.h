#pragma once

#include <optional>
#include <vector>

#include "bots/setup/BotsMatch.h"

namespace Skelder {

// Goes from place to place as a newcomer does, and notes when it would have seen whom. Nobody sees it: it is
// no part of the match.
class Walker {
public:
  // With the match's start
  Walker(BotsMatch& match, uint64_t seed);
  void Step();

  // Seconds since the start; none for never
  std::optional<double> SawSomebodyAt() const { return _sawSomebodyAt; }
  std::optional<double> SawPlayerAt() const { return _sawPlayerAt; }
  double LongestAlone() const { return _longestAlone; }

private:
  void Walk();
  void LookAround();
  Vec3 NextPlace();

  BotsMatch& _match;
  Random _random;
  Ref<SceneObject> _replaced;  // the player who has landed where it begins, and whom it doesn't see
  std::vector<Vec3> _places, _way;
  Vec3 _at;
  int _steps = 0;
  std::optional<double> _sawSomebodyAt, _sawPlayerAt;
  double _lastSeen = 0, _longestAlone = 0;
};

}  // namespace Skelder
