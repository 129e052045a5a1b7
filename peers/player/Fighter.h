#pragma once

#include <vector>

#include "MatchPlayer.h"

namespace Skelder {

// Plays for a player who has nobody at the controls: takes up weapons, goes for whoever it sees, and drinks.
// Uses the screen's controls, and says what becomes of it.
class Fighter {
public:
  explicit Fighter(MatchPlayer& player);
  // Before each step of the match
  void Play();

private:
  void GoTo(Vec3 place);
  void TellWhatItHolds();
  // Null when there is none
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
