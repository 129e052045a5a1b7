#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "characters/Effect.h"
#include "core/GameBehaviour.h"
#include "engine/Tween.h"
#include "engine/World.h"
#include "engine/view/Animator.h"
#include "engine/view/ParticleSystem.h"
#include "skills/inventory/InventorySlotType.h"
#include "skills/specials/Special.h"

namespace Skelder {

class CharacterLobbySoundController;
class ModelEcho;
class ModelRenderer;
struct CharacterObject;

// Which movement goes with a weapon. The animators choose their clips by its number.
enum class WeaponPose { Shoot, ThrowBomb, ThrowSpear, Strike };

// The weapon in a character's hand.
struct HeldWeapon {
  InventorySlotType Slot = InventorySlotType::None;
  std::string Model;    // an object template
  std::string Texture;  // a picture with the colour of its rarity
  WeaponPose Pose = WeaponPose::Shoot;
  bool operator==(const HeldWeapon&) const = default;
};

// The body of a character on the root of its model's template, in matches and on the screens of the lobby:
// its poses, what it holds, how it faces and how well it is seen. Characters that move in a way of their own
// have a renderer of their own (SpeciesRenderers.h).
//
// Three things hide and don't get in each other's way: opacity and death switch the renderers off, a weapon
// that is put away is an inactive object, and what has just been thrown is a joint without size.
class CharacterRenderer : public GameBehaviour, public IGameUpdateObserver {
public:
  // How well it is seen. Who has died stays hidden.
  void SetOpacity(float opacity);
  float ShownOpacity() const { return _currentOpacity * _opacityFactor; }
  void OnDeath();
  // Shows it in this colour through what stands before it; none ends that.
  void SetXRay(std::optional<Color> color);
  void PlayDamageTintAnimation(int damage);
  // Dark, for one that the player lacks.
  void SetDisabledColor(bool isDisabled = true);
  void SetLightStrength(float strength);

  // Facing. Without a direction of its own it turns where its player goes.
  void SetupRotation(std::optional<Quat> rotation) { _aimRotation = rotation; }
  Quat Facing() const { return GetObject().Rotation(); }
  void SetWalking(bool isWalking);
  void SetAnimationSpeed(float factor);

  // Weapons
  virtual void ChangeWeapon(const HeldWeapon& weapon, bool forceCreate);
  const HeldWeapon& Weapon() const { return _weapon; }
  // Where its shots leave it
  Vec3 FrontWeapon() const;

  // Fighting
  virtual void ShowAimAnim();
  virtual void CancelAimAnim();
  virtual void ShowShootAnim();
  virtual void OnStartMeleeAttack() { PlayWeaponState(""); }
  virtual void OnFinishMeleeAttack();
  virtual void ShowSpecialAnim(const SpecialProperties& special);
  virtual void EndSpecialAnim(const SpecialProperties&) {}
  virtual void StartEffect(EffectType type, float seconds);
  virtual void StopEffect(EffectType) {}
  void ShowHitAnim() { Play("Reaction", "Hit"); }

  // Knocked down, and up again
  void ShowDizzyAnim();
  void ShowReviveAnim();

  // The lobby
  virtual void Setup(const CharacterObject* character, SceneObject* view, bool firstSoundDisabled);
  virtual void PlayCharStore();
  virtual void StopCharStore();
  void ShowDanceAnim();
  void SetupWinAnimation();
  // Whether its voice follows the clip of its reactions; others speak now and then.
  virtual bool HasLobbyReactionAnimation() const { return true; }

  // The named moments of its clips
  Signal<const std::string&>& AnimationEvents() { return _animator->ClipEventFired; }
  SceneObject* Joint(std::string_view name) const;

protected:
  void AwakeCallback() override;
  void UpdateLoop() override;

  virtual void HandleAnimationEvent(const std::string& event);
  virtual bool KeepsWeaponWhenDown() const { return false; }

  // For the species
  void Play(const char* layer, const char* state, float start = 0);
  // The state of the weapon in hand, with the ending that tells its second half
  void PlayWeaponState(const char* ending);
  void PlaySpecial(int complexity = 0, float speed = 1);
  void EndSpecialPose() { Play("Special", "SpecialEnd"); }
  // Its feet rest, and it looks where it goes, even while it aims.
  void SetSliding(bool isSliding);
  bool IsSliding() const { return _isSliding; }
  void PutWeaponAway(bool isAway);
  Tween After(double seconds, std::function<void()> call);
  // Lower for a moment: the fox and the kangaroo's child on their way
  void Squash(float seconds);
  void SetOpacityFactor(float factor);
  void SetOwn(ShaderProperty property, float value);
  Animator& Moves() const { return *_animator; }
  ModelRenderer& Body() const { return *_body; }

private:
  struct Held {
    Ref<SceneObject> Object;
    HeldWeapon Made;
  };
  void Find();
  Held* Shown();
  void DropModel(Held& held);
  void RefreshWeapon();
  void ApplyOpacity();
  template <class F>
  void EachRenderer(F&& call);
  void HideThrown(const char* joint, float seconds);
  void TurnAxis();
  Routine RandomReaction();

  Ref<Animator> _animator;
  Ref<ModelRenderer> _body;
  Ref<ModelEcho> _echo;
  Ref<MeshRenderer> _groundShadow;  // seen only where the sun casts none
  Ref<SceneObject> _weapons;        // the container
  std::map<InventorySlotType, Held> _held;
  HeldWeapon _weapon;
  bool _isWeaponAway = false, _isDown = false;

  float _currentOpacity = 1, _opacityFactor = 1;
  bool _isDead = false;
  Tween _hitTint;

  std::optional<Quat> _aimRotation, _facing;
  bool _isWalking = false, _isSliding = false;
  Vec2 _movementAxis;

  RoutineHandle _storeRoutine;
  bool _isInStore = false;
  Ref<CharacterLobbySoundController> _lobbySound;
  Connection _events;

protected:
  // After how many seconds a weapon is there again that has been thrown or shot
  float _hideBomb = 0.4f, _hideArrow = 0.5f, _hideSpear = 0.25f;
  std::string _hand = "RightHand";

public:
  static constexpr auto Fields = FieldList(
      Field("HideBomb", &CharacterRenderer::_hideBomb), Field("HideArrow", &CharacterRenderer::_hideArrow),
      Field("HideSpear", &CharacterRenderer::_hideSpear), Field("Hand", &CharacterRenderer::_hand));
};

}  // namespace Skelder
