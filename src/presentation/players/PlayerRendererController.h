#pragma once

#include "characters/Health.h"
#include "characters/HealthController.h"
#include "characters/MainPlayerHolder.h"
#include "characters/Melee.h"
#include "characters/Movement.h"
#include "core/StickerType.h"
#include "match/BiomeController.h"
#include "match/PlayerObservers.h"
#include "presentation/players/PlayerRenderer.h"
#include "skills/Aim.h"
#include "skills/bombs/Bombs.h"
#include "skills/inventory/InventoryObservers.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

struct MatchOnScreen;
class GameInventoryController;
class GameSkillsConfig;

// Shows a player as the main player sees it. Its appearance is calculated anew in each frame (AppearanceOf),
// so a client that comes late shows the same as all others. Events only start short effects.
class PlayerRendererController final : public BaseRendererController<PlayerRenderer>,
                                       public IGameUpdateObserver,
                                       public HealthObserver,
                                       public IHit,
                                       public IShootable,
                                       public ISpecial,
                                       public ISticker,
                                       public IAimWeapon,
                                       public IHintWeapon,
                                       public IMovement,
                                       public IAnimationSpeed,
                                       public ILake,
                                       public IFire,
                                       public IMelee,
                                       public IEffect,
                                       public IBuilding,
                                       public IBiomeObserver,
                                       public IPlayerGameResult,
                                       public IPlayerSkillCooldown {
public:
  void Setup(const MatchOnScreen& screen);

  // Separates the renderer from the match, for the picture of the winners, and returns it. Returns null if
  // there is none.
  PlayerRenderer* ResetRenderer();

  // Raised for the events in the character's clips, with their names.
  Signal<const std::string&> OnAnimationEvent;

  void OnTookDamage(int32_t damage, int32_t shield, ChangeHealthOrigin origin) override;
  void OnHealed(ChangeHealthOrigin origin) override;
  void OnDied(SceneObject* attacker) override;
  void OnReceiveHit(const HitData& hit) override;
  void OnPlayerShot(SkillCategory category, SkillSubCategory kind, int16_t damage, int32_t id) override;
  void StartSpecial(const SpecialProperties& special) override;
  void StopSpecial(const SpecialProperties& special) override;
  void ShowSticker(StickerType type) override;

  void StopAimRotationImmediately() override;
  void StopAimRotation() override;
  void UpdateAimRotation(const SkillProfile& skill, Vec2 direction) override;
  void ForceAimRotation(Vec2 direction) override;
  void LockAllRotationsChange() override { _lockedRotation = true; }
  void UnlockAllRotationChange() override { _lockedRotation = false; }
  void UpdateWeapon(InventorySlotType slot, const SkillProfile* skill, bool forceCreate) override;
  void LockWeaponChange() override { _lockedWeaponChange = true; }
  void UnlockWeaponChange() override;
  void CancelDynamicAim() override;
  void ShowHint(const SkillProfile& skill, const SkillHintProperties& properties) override;
  void HideAllHints() override;
  void HideHint(SkillCategory category, SkillSubCategory kind) override;

  void OnForceAdded(MovementForceType type) override;
  void OnStartMoving() override { SetMoving(true); }
  void OnStopMoving() override { SetMoving(false); }
  void SetAnimationSpeed(float factor) override;
  void StartSwimming() override { SetSwimming(true); }
  void StopSwimming() override { SetSwimming(false); }
  void OnFire() override { SetOnFire(true); }
  void StopFire() override { SetOnFire(false); }
  void OnStartMeleeAttack() override;
  void OnHitMeleeAttack(bool hasCollided) override;
  void StartEffect(EffectType type, float seconds) override;
  void StopEffect(EffectType type) override;
  void OnEnterBuilding() override { _isInsideBuilding = true; }
  void OnExitBuilding() override { _isInsideBuilding = false; }
  void OnBiomeChange(BiomeType oldBiome, BiomeType newBiome) override;
  void OnPlayerWin() override { _hasWon = true; }
  void OnPlayerLost() override {}
  void StartPlayerSkillCooldown(float seconds) override;
  void EndPlayerSkillCooldown() override { StartPlayerSkillCooldown(0); }

protected:
  void OnInitialized() override;
  void OnChangeVisibility(bool visible) override;
  void UpdateLoop() override;

private:
  bool IsMain() const;
  PlayerFacts Facts() const;
  void Refresh(bool atOnce);
  void LookAheadSoon();
  void SetMoving(bool isMoving);
  void SetSwimming(bool isSwimming);
  void SetOnFire(bool isOnFire);
  const GameInventoryController* Inventory() const;
  // How this player uses weapons of this category.
  SkillCategory StyleOf(SkillCategory weapon) const;
  WeaponPose PoseOf(SkillCategory weapon) const;
  const GameSkillsConfig& Skills() const;

  MainPlayerHolder* _mainPlayerHolder = nullptr;
  int32_t _ownLevel = 1;
  PlayerController* _playerController = nullptr;
  VisibilityController* _visibilityController = nullptr;
  HealthController* _healthController = nullptr;

  bool _lockedRotation = false, _lockedWeaponChange = false;
  std::optional<HeldWeapon> _nextWeapon;  // waits until the weapon can be changed again
  bool _isInsideBuilding = false, _hasWon = false;
  bool _isMoving = false, _isSwimming = false, _isOnFire = false;
  VisibilityStatus _visibilityStatus = VisibilityStatus::Visible;  // in the last frame
  double _lastRedZoneDamage = -10, _visibleFrom = 0;  // game time
  Tween _stopAim;
};

}  // namespace Skelder
