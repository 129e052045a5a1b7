#pragma once

#include "characters/Health.h"
#include "characters/MainPlayerCamera.h"
#include "core/GameBehaviour.h"
#include "match/RedZoneController.h"
#include "skills/inventory/InventoryObservers.h"
#include "skills/items/GameplayAttributesFactory.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

// Applies the effects of the loadout's items to its player. Some change numbers once, on the server. Others
// are read whenever they are needed. An attribute that no item changes is 0 and has no effect.
class GameplayAttributesBehaviour final : public GameBehaviour,
                                          public IHealAmplifier,
                                          public IFovAmplifier,
                                          public IProjectileDamageAmplifier,
                                          public IRedZoneTemporaryImmunity,
                                          public IReduceCooldownDynamicSpecial,
                                          public IGround,
                                          public ISkillAdded {
public:
  void Setup(GameplayAttributes attributes) { _attributes = std::move(attributes); }

  int32_t Amplify(int32_t amount, ChangeHealthOrigin origin) override;
  float AdditionalFovPercentage() const override { return _attributes[ItemAttribute::view_zoom_out]; }
  int32_t AmplifyDamage(int32_t damage, SceneObject& target, const HitData& hit) override;
  float RedZoneStartDelayInSeconds() const override {
    return _attributes[ItemAttribute::redzone_invuln_time];
  }
  float ReduceCooldownDynamicSpecialPercent() const override { return _attributes[ItemAttribute::active_cd]; }
  void GroundPlayer(SceneObject& player) override;
  void OnSkillAdded(const BaseSkillBehaviour* behaviour, SkillProfile& skill) override;

protected:
  void StartCallback() override;

private:
  GameplayAttributes _attributes;
};

// Heals its player from time to time while it stands still.
class ItemStandStillHealController final : public GameBehaviour,
                                           public IGameFixedUpdateObserver,
                                           public HealthObserver,
                                           public IShootable {
public:
  void Setup(float percentage, float startDelay, float delayBetween) {
    _healthPercentage = percentage, _startDelay = startDelay, _delayBetween = delayBetween;
  }
  void OnTookDamage(int32_t, int32_t, ChangeHealthOrigin) override { _stillFor = 0; }
  void OnPlayerShot(SkillCategory, SkillSubCategory, int16_t, int32_t) override { _stillFor = 0; }

protected:
  void FixedUpdateLoop() override;

private:
  float _healthPercentage = 0;               // of the maximum health, each time
  float _startDelay = 0, _delayBetween = 0;  // seconds
  int32_t _stillFor = 0;                     // fixed steps
};

}  // namespace Skelder
