#pragma once

#include <vector>

#include "core/CharactersConfigObject.h"
#include "hud/TeamArrow.h"
#include "tutorial/OnboardingTutorialStep.h"

// The steps in which the player moves, picks things up, fights and drinks.
namespace Skelder {

// Points to an object of the arena: directly if it is in the picture, or else with an arrow at the edge.
class WayPointer {
public:
  // `above` is the distance of the arrow from an object in the picture, in canvas units.
  explicit WayPointer(float above = TutorialScreen::AboveWeapons) : _above(above) {}
  // Must be called in each step. Returns whether the target is in the picture.
  bool Show(TutorialScreen& screen, SceneObject& sheet, const SceneObject& target, bool alsoInPicture);

private:
  Ref<TeamArrow> _away;
  Ref<PointerView> _here;
  Ref<const SceneObject> _target;
  float _above;
};

// Until the player holds all three weapons.
class OnboardingWaitPlayerCatchAllWeaponsStep final : public OnboardingTutorialStep {
public:
  void Start() override;
  void FixedUpdate() override;

private:
  void ShowHowToWalk();

  float _initialDelayToShowPointerHelper = 2, _durationInSecondsToShowPointerHelper = 1;  // seconds
  Ref<PointerView> _joystickPointerView;
  std::vector<std::pair<Ref<SceneObject>, Ref<PointerView>>> _weaponsPointersView;
  WayPointer _wayBack;
  float _timeWithoutMove = 0, _initialDelay = 0;
  bool _isTouched = false;

public:
  static constexpr auto Fields =
      FieldListWith(OnboardingTutorialStep::Fields,
                    Field("InitialDelayToShowPointerHelper",
                          &OnboardingWaitPlayerCatchAllWeaponsStep::_initialDelayToShowPointerHelper),
                    Field("DurationInSecondsToShowPointerHelper",
                          &OnboardingWaitPlayerCatchAllWeaponsStep::_durationInSecondsToShowPointerHelper));
};

// Until the player stands in the area of that name.
class OnboardingPassAreaStep final : public OnboardingTutorialStep {
public:
  void Start() override;
  void FixedUpdate() override;

private:
  std::string _areaName = "OnboardingArea";
  Ref<SceneObject> _area;
  Vec3 _ring;
  WayPointer _pointer;

public:
  static constexpr auto Fields =
      FieldListWith(OnboardingTutorialStep::Fields, Field("AreaName", &OnboardingPassAreaStep::_areaName));
};

// Closes the wall behind the player.
class OnboardingSpawnArenaWallStep final : public OnboardingTutorialStep {
public:
  void Start() override;

private:
  float _animationDelay = 1, _startDelay = 0.3f;  // seconds
  Ease _animationEase = Ease::Linear;
  float _fromY = 15, _toY = 0;

public:
  static constexpr auto Fields = FieldListWith(
      OnboardingTutorialStep::Fields, Field("AnimationDelay", &OnboardingSpawnArenaWallStep::_animationDelay),
      Field("AnimationEase", &OnboardingSpawnArenaWallStep::_animationEase),
      Field("FromY", &OnboardingSpawnArenaWallStep::_fromY),
      Field("ToY", &OnboardingSpawnArenaWallStep::_toY),
      Field("StartDelay", &OnboardingSpawnArenaWallStep::_startDelay));
};

class OnboardingSummonEnemyStep final : public OnboardingTutorialStep {
public:
  void Start() override;

private:
  void Summon();

  CharacterEnum _characterEnum = CharacterEnum::Lion;
  std::string _enemyName = "Lion";  // or the key of a text
  int32_t _characterHealth = 600;
  float _slow = 0;          // the share of its speed that it loses: beginners aim at its present position
  float _delayToSpawn = 0;  // seconds

public:
  static constexpr auto Fields = FieldListWith(
      OnboardingTutorialStep::Fields, Field("CharacterEnum", &OnboardingSummonEnemyStep::_characterEnum),
      Field("EnemyName", &OnboardingSummonEnemyStep::_enemyName),
      Field("CharacterHealth", &OnboardingSummonEnemyStep::_characterHealth),
      Field("Slow", &OnboardingSummonEnemyStep::_slow),
      Field("DelayToSpawn", &OnboardingSummonEnemyStep::_delayToSpawn));
};

class OnboardingSpawnGuardStep final : public OnboardingTutorialStep {
public:
  void Start() override;

private:
  int32_t _guardHealth = 600;

public:
  static constexpr auto Fields = FieldListWith(OnboardingTutorialStep::Fields,
                                               Field("GuardHealth", &OnboardingSpawnGuardStep::_guardHealth));
};

// Ends when all enemies, or all guards, are dead. Meanwhile it explains one weapon after another.
class OnboardingWaitBotsDieStep final : public OnboardingTutorialStep {
public:
  void Start() override;
  void FixedUpdate() override;

private:
  SceneObject* NearestEnemy() const;
  bool IsTaught() const;  // true if the player is using the weapon, or has just used it
  void ShowHint(const SceneObject& enemy);
  void HideHint();

  bool _isGuard = false, _shouldShowWeaponHint = false;
  float _distanceToShowHint = 12, _delayBetweenHints = 0.5f;  // seconds
  std::vector<SteeringText> texts;                            // one for each weapon
  Ref<PointerView> _pointerView;
  WayPointer _enemyPointer;
  size_t _slotHint = 0;
  bool _isShowingHint = false, _isHintForTouch = false;
  float _delayBetweenHintsCount = 0;

public:
  static constexpr auto Fields =
      FieldListWith(OnboardingTutorialStep::Fields, Field("IsGuard", &OnboardingWaitBotsDieStep::_isGuard),
                    Field("ShouldShowWeaponHint", &OnboardingWaitBotsDieStep::_shouldShowWeaponHint),
                    Field("DistanceToShowHint", &OnboardingWaitBotsDieStep::_distanceToShowHint),
                    Field("DelayBetweenHints", &OnboardingWaitBotsDieStep::_delayBetweenHints),
                    Field("Texts", &OnboardingWaitBotsDieStep::texts));
};

// Hurts the player, and ends when it has a potion.
class OnboardingCollectHealStep final : public OnboardingTutorialStep {
public:
  void Start() override;
  void FixedUpdate() override;

private:
  // Puts a potion on the ground if there is none nearby.
  void ProvidePotion();

  float _healPercentage = 0.1f;  // the share of health that is left
  Ref<SceneObject> _potion;
  WayPointer _pointer{150};

public:
  static constexpr auto Fields = FieldListWith(
      OnboardingTutorialStep::Fields, Field("HealPercentage", &OnboardingCollectHealStep::_healPercentage));
};

// Ends when the player has drunk the potion.
class OnboardingWaitUseHealStep final : public OnboardingTutorialStep {
public:
  void Start() override;
  void FixedUpdate() override;

private:
  int32_t _oldPlayerHealth = 0;
};

}  // namespace Skelder
