#pragma once

#include <optional>
#include <vector>

#include "bots/setup/BotsMatch.h"

namespace Skelder {

// Walks from place to place like a new player, and records when it would have seen others. It isn't part of
// the match, so nobody sees it.
class Walker {
public:
  // Must be created when the match starts.
  Walker(BotsMatch& match, uint64_t seed);
  void Step();

  // Seconds since the start, or nothing if it never happened.
  std::optional<double> SawSomebodyAt() const { return _sawSomebodyAt; }
  std::optional<double> SawPlayerAt() const { return _sawPlayerAt; }
  double LongestAlone() const { return _longestAlone; }

private:
  void Walk();
  void LookAround();
  Vec3 NextPlace();

  BotsMatch& _match;
  Random _random;
  Ref<SceneObject> _replaced;  // the player at whose landing place it begins, and whom it ignores
  std::vector<Vec3> _places, _way;
  Vec3 _at;
  int _steps = 0;
  std::optional<double> _sawSomebodyAt, _sawPlayerAt;
  double _lastSeen = 0, _longestAlone = 0;
};

}  // namespace Skelder
