#pragma once

#include <optional>
#include <vector>

#include "bots/brains/SpeciesBots.h"
#include "characters/Health.h"

namespace Skelder {

class BotsMatch;
struct CharacterObject;

enum class PersonSkill { Casual, Good };
constexpr auto EnumTable(PersonSkill) {
  return EnumNames<PersonSkill>({{"casual", PersonSkill::Casual}, {"good", PersonSkill::Good}});
}

// Plays a match among bots as people do. It collects weapons while nobody is in sight. It attacks a player
// who is weaker and alone, and moves to and fro at the distance that suits its weapons. It keeps away from
// everybody else and shoots meanwhile. It uses its special when this helps, whichever animal it plays.
class Person final : public SpeciesBotController, public HealthObserver {
public:
  explicit Person(PersonSkill skill);

  // Must be called when the match starts. Puts a person with this animal in the place of a bot, and returns
  // its object.
  static SceneObject& Join(BotsMatch& match, const CharacterObject& animal, PersonSkill skill);

  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin) override { _lastHit = Tick(); }
  void OnDied(SceneObject* attacker) override;

protected:
  void AwakeCallback() override;
  void Walk() override;
  bool IsAValidTarget(const SceneObject& player) const override;
  float GetAttackProb() const override;
  bool Reaches(InventorySlotType weapon, float distance) const override;
  ChargedAim PlanAim(Ticks longest) const override { return {.Length = longest, .Pause = {}}; }
  bool KeepsNarrowedCone() const override { return true; }
  Vec2 RememberedWayTo(const SceneObject& target, int32_t pastTicks) const override;
  bool CheckUseSpecial() override;
  void UseSpecial() override;

private:
  // What it sees
  bool IsOnScreen(Vec3 place) const;
  std::vector<const SceneObject*> FindRivals() const;
  bool IsWeaker(const SceneObject& rival) const;

  // Where it goes
  static constexpr float Nobody = 1000;  // the distance if there is no rival
  static float NearestTo(Vec3 place, const std::vector<const SceneObject*>& rivals);
  void Decide();
  Vec3 Around(float turns, float distance) const;
  std::optional<Vec3> ChoosePlace(const std::vector<const SceneObject*>& rivals) const;
  float WishedDistance() const;
  std::optional<Vec3> FindBush() const;

  // Its special
  const SkillProfile& Special() const;
  bool IsInUse(SkillSubCategory special) const;
  bool IsMomentFor(const SkillProfile& special) const;
  bool IsHurtBy(int32_t points) const;
  int ReadyWeapons() const;
  bool IsReloading() const;
  Vec3 PlaceIn(const SceneObject& rival, float seconds) const;

  const PersonSkill _skill;
  PathFindingController* _steps = nullptr;  // leads to `_goal`; the bot's own one leads to items
  std::optional<Vec3> _goal;                // nothing while it wanders and collects items like a bot
  bool _hunts = false;                      // it attacks the only rival in sight
  float _nearest = Nobody;                  // distance to the nearest rival in sight
  Skelder::Tick _nextDecision, _lastHit{-1000};
};

}  // namespace Skelder
