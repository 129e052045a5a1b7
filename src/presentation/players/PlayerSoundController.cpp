#include "presentation/players/PlayerSoundController.h"

#include "characters/AttackReceiverController.h"
#include "characters/HealthController.h"
#include "characters/MainPlayerHolder.h"
#include "core/AnyCharacter.h"
#include "core/GameConfig.h"
#include "presentation/MatchPresentation.h"
#include "presentation/WarnOnce.h"
#include "presentation/players/CharacterSoundController.h"
#include "presentation/players/PlayerRendererController.h"
#include "presentation/sound/SoundGroups.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

using enum SoundType;

void PlayerSoundController::Setup(const MatchOnScreen& screen) {
  _mainPlayerHolder = &screen.MainPlayer;
  Get<PlayerController>()->AddStartHandler([self = Ref(this)](SceneObject&) {
    if (self) self->Initialize();
  });
}

void PlayerSoundController::Initialize() {
  const std::string& key = Get<PlayerController>()->PlayerProfile().CharacterKey;
  const CharacterObject* character = AnyCharacter(Core().Match.GameConfig->CharactersConfig, key);
  if (!character) return;  // the renderer tells
  _character = &CharacterSoundController::Add(GetObject(), *character);
  if (auto* renderer = Get<PlayerRendererController>())
    _animationEvents = renderer->OnAnimationEvent.Connect([this](const std::string& event) {
      if (_character) _character->HandleAnimationEvent(event);
    });
}

void PlayerSoundController::UpdateLoop() {
  if (!_character) return;
  const auto& sight = _mainPlayerHolder->VisibilityHolder;
  auto* visibility = Get<VisibilityController>();
  bool isAudible =
      !visibility || sight.IsSame(visibility) || sight.Status(*visibility) != VisibilityStatus::Invisibile;
  if (_isAudible != isAudible) {
    _isAudible = isAudible;
    SoundsManager::SetRTPC(GetWorld(), SoundRTPCType::DuckingHidden, isAudible ? 100 : 0, &GetObject());
  }
  if (_slideEnabled && _slideSoundHolder.IsPlaying() == (_biomeType == BiomeType::Water)) {
    if (_slideSoundHolder.IsPlaying()) {
      _slideSoundHolder.Stop();
    } else {
      _slideSoundHolder.Reset();
    }
  }
}

void PlayerSoundController::Say(SoundType type) {
  if (_character && !_isDead) _character->PlayCharacterSound(type);
}

void PlayerSoundController::PlaySkill(SkillCategory category, SkillSubCategory kind, SoundType type) {
  if (!_character) return;
  const GameSkillsConfig& skills = Core().Match.GameConfig->SkillsConfig;
  if (skills.HasSkillObject(category, kind)) {
    SoundEvents::Play(skills.GetSkillObject(category, kind).GetSoundEvent(type), GetObject());
  } else {
    WarnOnce(GetWorld(), "no skill of category " + std::to_string(static_cast<int>(category)) + " and kind " +
                             std::to_string(static_cast<int>(kind)) + " is known, so it isn't heard");
  }
}

// ---- Health

void PlayerSoundController::OnTookDamage(int32_t, int32_t shield, ChangeHealthOrigin) {
  if (shield > 0) PlaySkill(SkillCategory::Consumable, SkillSubCategory::BulletProof, SkillSufferDamage);
}

void PlayerSoundController::OnHealed(ChangeHealthOrigin origin) {
  if (!_character) return;
  if (origin == ChangeHealthOrigin::HealConsumable || origin == ChangeHealthOrigin::HealGrassRecovery)
    PlaySkill(SkillCategory::Potion, SkillSubCategory::Heal, SkillUse);
  _character->OnHeal(origin);
}

// The message about a death arrives before those about the hit and the fall.
void PlayerSoundController::OnDied(SceneObject*) {
  if (_character && !_isDead) _character->OnDied();
  _isDead = true;
  _animationEvents = {};
}

// The pellets of a shot arrive one after another, but make the player cry only once.
void PlayerSoundController::OnReceiveHit(const HitData& hit) {
  const auto* recorder = Get<AttackReceiverController>();
  const bool isKnown = recorder && recorder->AlreadyReceivedAttack(hit.HitId);
  if (_character && !_isDead && !isKnown) _character->OnReceiveHit(hit);
}

// ---- Weapons

const GameInventoryController* PlayerSoundController::SoundingInventory(SkillCategory category) const {
  auto* own = Get<GameInventoryController>();
  auto* mainPlayer = _mainPlayerHolder->Behaviour();
  auto* main = mainPlayer ? mainPlayer->Get<GameInventoryController>() : nullptr;
  bool isAlike = main && main->GetWeaponBehaviour(category) &&
                 (!own || own->GetWeaponStyle(category) == main->GetWeaponStyle(category));
  return isAlike ? main : own;
}

PlayingId PlayerSoundController::PlayWeapon(SkillCategory category, SoundType type) {
  const GameInventoryController* inventory = SoundingInventory(category);
  const BaseSkillBehaviour* weapon = inventory ? inventory->GetWeaponBehaviour(category) : nullptr;
  return weapon ? SoundEvents::Play(weapon->GetSoundEvent(type), GetObject()) : 0;
}

void PlayerSoundController::OnPlayerShot(SkillCategory category, SkillSubCategory, int16_t, int32_t) {
  if (!_character) return;
  const GameInventoryController* inventory = SoundingInventory(category);
  bool isBurst = inventory && inventory->GetWeaponStyle(category) == SkillCategory::MachineGun;
  double now = GetWorld().Time.GameSeconds;
  // One sound contains several shots of a machine gun.
  constexpr double pause = 0.5;
  bool isHeard = !isBurst || now - _lastBurst > pause;
  if (isBurst) _lastBurst = now;
  if (isHeard)
    PlayWeapon(category, inventory && inventory->IsWeaponUnique(category) ? SkillUseUnique : SkillUse);
  Say(CharacterVOUseWeapon);
}

void PlayerSoundController::OnHitMeleeAttack(bool hasCollided) {
  if (hasCollided) PlaySkill(SkillCategory::Spear, SkillSubCategory::MeleeKnife, SkillActivate);
}

void PlayerSoundController::UpdateAimRotation(const SkillProfile& skill, Vec2) {
  if (!_character || std::exchange(_isAiming, true)) return;
  _aimSoundId = PlayWeapon(skill.Category(), SkillAim);
}

void PlayerSoundController::StopAimRotation() {
  if (std::exchange(_isAiming, false)) SoundEvents::Stop(GetWorld(), std::exchange(_aimSoundId, 0));
}

void PlayerSoundController::StartSpecial(const SpecialProperties& special) {
  if (_character) _character->StartSpecial(special);
}
// A player who falls before its roar or in its leap neither roars nor lands.
void PlayerSoundController::StopSpecial(const SpecialProperties& special) {
  const auto* health = Get<HealthController>();
  if (_character && !(health && health->IsDead())) _character->StopSpecial(special);
}
void PlayerSoundController::OnStartPassiveSkillEffect() {
  if (_character) _character->OnStartPassiveSkillEffect();
}
void PlayerSoundController::OnStopPassiveSkillEffect() {
  if (_character) _character->OnStopPassiveSkillEffect();
}

void PlayerSoundController::OnSkillAdded(const SkillProfile* newSkill, const SkillProfile*) {
  if (!_character || !newSkill) return;
  PlaySkill(newSkill->Category(), newSkill->SubCategory(), SkillPickup);
  Say(newSkill->Rarity() == SkillRarity::Unique ? CharacterVOPickUnique : CharacterVOPickItem);
}

void PlayerSoundController::OnConsumableUsed(SkillSubCategory kind) {
  PlaySkill(SkillCategory::Consumable, kind, SkillUse);
  if (kind == SkillSubCategory::Trap) Say(CharacterVOUseTrap);
  if (kind == SkillSubCategory::DestructibleBox) Say(CharacterVOUseBox);
}

void PlayerSoundController::ShowSticker(StickerType type) {
  if (type == StickerType::Angry) Say(CharacterVOEmoteAngry);
  if (type == StickerType::Laugh) Say(CharacterVOEmoteLaugh);
  if (type == StickerType::Friends) Say(CharacterVOEmoteFlag);
}

// ---- Ground

void PlayerSoundController::OnBiomeChange(BiomeType oldBiome, BiomeType newBiome) {
  _biomeType = newBiome;
  if (!_character) return;
  using namespace SoundGroupBiomeType;
  if (newBiome != BiomeType::None)
    SoundsManager::SetSwitch(AsString(), AsString(ConvertBiomeTypeToSoundBiomeState(newBiome)), GetObject());
  auto tellCrossing = [&](BiomeType biome, SoundType enter, SoundType exit) {
    if ((oldBiome == biome) != (newBiome == biome)) Say(newBiome == biome ? enter : exit);
  };
  tellCrossing(BiomeType::BushDefault, CharacterEnterBush, CharacterExitBush);
  tellCrossing(BiomeType::Water, CharacterEnterWater, CharacterExitWater);
}

void PlayerSoundController::StartEffect(EffectType type, float) {
  if (!_character) return;
  if (type == EffectType::Stun) Say(CharacterVOLionScared);
  if (type != EffectType::Slide) return;
  _slideEnabled = true;
  _slideSoundHolder.Play(_character->CharacterSoundEvent(CharacterFootstepSlide), GetObject(),
                         _character->CharacterSoundEvent(CharacterFootstepSlideStop));
}

void PlayerSoundController::StopEffect(EffectType type) {
  if (type != EffectType::Slide) return;
  _slideEnabled = false;
  _slideSoundHolder.Stop();
}

void PlayerSoundController::OnStartSliding() {
  if (!std::exchange(_isSliding, true)) Say(CharacterIceStartSlide);
}
void PlayerSoundController::OnStopSliding() {
  if (std::exchange(_isSliding, false)) Say(CharacterIceStopSlide);
}

}  // namespace Skelder
