#pragma once

#include <vector>

#include "MatchPlayer.h"

namespace Skelder {

// Plays automatically: picks up weapons, attacks visible enemies and drinks potions. Uses the same controls
// as the screen, and reports what happens.
class Fighter {
public:
  explicit Fighter(MatchPlayer& player);
  // Must be called before each step of the match.
  void Play();

private:
  void GoTo(Vec3 place);
  void TellWhatItHolds();
  // Returns null if there is none.
  SceneObject* NearestEnemy() const;
  SceneObject* NearestItem() const;

  MatchPlayer& _player;
  std::vector<Vec3> _way;
  int _steps = 0;
  std::string _held;
  std::map<InventorySlotType, int> _uses;
  Connection _refusals;
};

}  // namespace Skelder
