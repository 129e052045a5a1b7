#pragma once

#include "match/LocalPopulation.h"
#include "match/MatchReferee.h"

namespace Skelder {

// The referee of a match on the device in which only the surroundings of the player are played.
class MatchRefereeLocal final : public MatchReferee {
protected:
  void StartMatch() override;
  void FixedUpdateLoop() override;

private:
  void ChangePlayersAttributesOnTutorialMatch();
  // One update of a kind of objects: kills one of the sleeping ones if too many are left, puts those far away
  // to sleep, and wakes one near the player.
  void Update(const LocalPopulation& kind, std::vector<SceneObject*> all);
  void LetOneDie(const std::vector<SceneObject*>& all);
  std::vector<SceneObject*> Bots();
  std::vector<SceneObject*> Guards();

  Vec3 GetSafePosition() const;
  // Returns a place to wake a bot: walkable, out of the player's sight, and as near as possible.
  std::optional<Vec3> GetRandomPoint();

  std::vector<Vec2> _posibleDirSpawn;
  Ref<SceneObject> _mainPlayer;
  std::string _teamId;
  std::vector<Ref<SceneObject>> _droppables;
  int _updateCounter = 0;
};

}  // namespace Skelder
