#include "presentation/placed/PlacedSounds.h"

#include "characters/HealthController.h"

namespace Skelder {

namespace {

class DestructibleBoxSoundController final : public GameBehaviour, public HealthObserver {
public:
  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin) override {
    if (!Get<HealthController>()->IsDead())
      PlayConsumable(*this, SkillSubCategory::DestructibleBox, SoundType::SkillSufferDamage);
  }
  // Which of these two functions is called depends on the size of the match's teams.
  void OnGround(SceneObject*) override { Break(); }
  void OnDied(SceneObject*) override { Break(); }

private:
  void Break() {
    if (!std::exchange(_isBroken, true))
      PlayConsumable(*this, SkillSubCategory::DestructibleBox, SoundType::SkillDestroyed);
  }
  bool _isBroken = false;
};

}  // namespace

void HearCrate(SceneObject& crate, const MatchOnScreen&) {
  crate.Add<DestructibleBoxSoundController>();
}

}  // namespace Skelder
