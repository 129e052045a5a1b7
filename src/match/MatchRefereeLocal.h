#pragma once

#include "match/LocalPopulation.h"
#include "match/MatchReferee.h"

namespace Skelder {

// The referee of a match on the device that plays only the surroundings of its one player.
class MatchRefereeLocal final : public MatchReferee {
protected:
  void StartMatch() override;
  void FixedUpdateLoop() override;

private:
  void ChangePlayersAttributesOnTutorialMatch();
  // One pass over a kind: lets one of the sleepers die, puts the far to sleep, wakes one near the player.
  void Update(const LocalPopulation& kind, std::vector<SceneObject*> all);
  void LetOneDie(const std::vector<SceneObject*>& all);
  std::vector<SceneObject*> Bots();
  std::vector<SceneObject*> Guards();

  Vec3 GetSafePosition() const;
  // Walkable, and beyond what the player sees; the nearest ring first.
  std::optional<Vec3> GetRandomPoint();

  std::vector<Vec2> _posibleDirSpawn;
  Ref<SceneObject> _mainPlayer;
  std::string _teamId;
  std::vector<Ref<SceneObject>> _droppables;
  int _updateCounter = 0;
};

}  // namespace Skelder
