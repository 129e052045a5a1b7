#include "presentation/players/PlayerRendererController.h"

#include <algorithm>

#include "core/AnyCharacter.h"
#include "core/GameConfig.h"
#include "engine/CodeNeeds.h"
#include "match/BiomeManager.h"
#include "presentation/MatchPresentation.h"
#include "presentation/WarnOnce.h"
#include "presentation/aims/SkillHintRenderer.h"
#include "skills/inventory/GameInventoryController.h"
#include "skills/specials/Invisibility.h"
#include "skills/specials/KangarooSpawnerController.h"

namespace Skelder {

namespace {

// Clients don't know bots or the owner of a child, so use the profile.
constexpr const char* ChildKey = "kangaroochild";

}  // namespace

void PlayerRendererController::Setup(const MatchOnScreen& screen) {
  _mainPlayerHolder = &screen.MainPlayer;
  _ownLevel = screen.OwnLevel;
  _playerController = Get<PlayerController>();
  _visibilityController = Get<VisibilityController>();
  _healthController = Get<HealthController>();
  _playerController->AddStartHandler(Initialize());
}

const GameInventoryController* PlayerRendererController::Inventory() const {
  return Get<GameInventoryController>();
}
const GameSkillsConfig& PlayerRendererController::Skills() const {
  return Core().Match.GameConfig->SkillsConfig;
}

void PlayerRendererController::OnInitialized() {
  const PlayerProfile& profile = _playerController->PlayerProfile();
  const CharacterObject* character =
      AnyCharacter(Core().Match.GameConfig->CharactersConfig, profile.CharacterKey);
  if (!character) {
    WarnOnce(GetWorld(),
             "a player has the unknown character \"" + profile.CharacterKey + "\" and stays invisible");
    return;
  }
  auto& renderer =
      CreateObject<"renderers/PlayerRenderer", PlayerRenderer>(GetWorld().Service<TemplateLibrary>());
  renderer.Setup(profile, *character, _playerController->IsGuard(), _ownLevel);
  SetRenderer(&renderer);  // while everything in it is active, even if it can't be seen yet
  renderer.Character().AnimationEvents().ConnectForever([self = Ref(this)](const std::string& event) {
    if (self) self->OnAnimationEvent(event);
  });
  // Only the next steps tell what hides the player: a bush, a house or its special. Don't count them in
  // ticks, because a client that has just joined can still set its ticks back.
  _visibleFrom = GetWorld().Time.GameSeconds + 0.1;
  Refresh(true);
  if (_isMoving) renderer.SetWalking(true);
  if (_isSwimming) renderer.SetIsOnWater(true);
  if (auto* inventory = Get<GameInventoryController>())
    inventory->AddStartHandler([self = Ref(this)](SceneObject&) {
      if (self && self->Renderer() && self->Renderer()->Character().Weapon().Model.empty())
        self->Inventory()->ForceChangeWeapon();
    });
}

// ---- What is read each frame

bool PlayerRendererController::IsMain() const {
  return _mainPlayerHolder->VisibilityHolder.IsSame(_visibilityController);
}

PlayerFacts PlayerRendererController::Facts() const {
  PlayerFacts facts;
  const PlayerController* main = _mainPlayerHolder->Behaviour();
  const std::string& character = _playerController->PlayerProfile().CharacterKey;
  facts.IsMain = IsMain();
  facts.IsTeammate = IsTeammate(*_mainPlayerHolder, *_playerController);
  facts.IsAnyonesChild = character == ChildKey;
  const auto* mother = main ? main->Get<KangarooSpawnerController>() : nullptr;
  facts.IsMainsChild = mother && mother->IsMotherOfChild(*_playerController);
  if (_visibilityController) {
    facts.Status = _mainPlayerHolder->VisibilityHolder.Status(*_visibilityController);
    facts.IsInBarrel = _visibilityController->HasType(VisibilityType::Barrel);
    facts.IsSeenByShark = facts.IsMain ? _visibilityController->IsBeingSeenByAnyShark()
                                       : _visibilityController->IsBeingSeenByShark();
    facts.IsSeenByGiraffe = facts.IsMain && _visibilityController->IsBeingSeenByAnyGiraffe();
  }
  if (auto* invisibility = facts.IsMain ? Get<IInvisibility>() : nullptr)
    facts.IsSeenInvisible = invisibility->IsBeingSeenBySomeone();
  facts.IsInsideBuilding = _isInsideBuilding;
  if (_healthController) {
    facts.IsOnGround = _healthController->IsOnGround();
    facts.IsReallyDead = _healthController->IsReallyDead();
  }
  facts.HasWon = _hasWon;
  return facts;
}

void PlayerRendererController::Refresh(bool atOnce) {
  PlayerRenderer* renderer = Renderer();
  if (!renderer) return;
  const PlayerFacts facts = Facts();
  _visibilityStatus = facts.Status;
  PlayerAppearance look = AppearanceOf(facts);
  if (GetWorld().Time.GameSeconds < _visibleFrom) look.Opacity = 0;
  renderer->Show(look, atOnce);
  if (!_healthController) return;
  renderer->SetupHealthBar(_healthController->CurrentHealth(), _healthController->MaxHealth(),
                           _healthController->CurrentShield());
  constexpr double afterglow = 0.5;
  bool isInRedZone = GetWorld().Time.GameSeconds - _lastRedZoneDamage <= afterglow;
  renderer->SetBurning((_isOnFire || isInRedZone) && !_healthController->IsReallyDead());
}

void PlayerRendererController::UpdateLoop() {
  Refresh(false);
}

// A hidden player must not be visible for a moment when it comes into range.
void PlayerRendererController::OnChangeVisibility(bool visible) {
  if (visible && Initialized()) Refresh(true);
}

PlayerRenderer* PlayerRendererController::ResetRenderer() {
  PlayerRenderer* renderer = Release();
  if (renderer) renderer->ShowAsWinner();
  return renderer;
}

// ---- Health

void PlayerRendererController::OnTookDamage(int32_t damage, int32_t shield, ChangeHealthOrigin origin) {
  if (origin == ChangeHealthOrigin::DamageRedZone) _lastRedZoneDamage = GetWorld().Time.GameSeconds;
  if (Renderer()) Renderer()->ShowTintEffect(damage + shield);
}

// A hidden player who gets health back without doing anything isn't about to become visible.
void PlayerRendererController::OnHealed(ChangeHealthOrigin origin) {
  using enum ChangeHealthOrigin;
  if (!Renderer() || origin == Unknown) return;
  const bool isPassive = origin == HealAutoPassive || origin == HealStandStillItem;
  if (!isPassive || Renderer()->Opacity() > 0) Renderer()->ShowHealEffect();
}

void PlayerRendererController::OnDied(SceneObject* attacker) {
  auto* identity = attacker ? attacker->Get<NetworkIdentity>() : nullptr;
  if (Renderer() && identity && identity->IsLocalPlayer()) Renderer()->ShowKillInfo();
}

void PlayerRendererController::OnReceiveHit(const HitData& hit) {
  if (Renderer()) Renderer()->StartHitAnimation(hit);
}

// ---- Fighting

void PlayerRendererController::OnPlayerShot(SkillCategory category, SkillSubCategory kind, int16_t damage,
                                            int32_t) {
  if (!Renderer()) return;
  // The next weapon shoots before the club has finished its movement.
  UnlockAllRotationChange();
  UnlockWeaponChange();
  std::string muzzle;
  if (Skills().HasSkillObject(category, kind)) {
    if (PoseOf(category) == WeaponPose::Shoot)
      muzzle = Skills().GetSkillObject(category, kind).GetMuzzleFromDamage(damage);
  } else {
    WarnOnce(GetWorld(), "a player shoots with an unknown weapon: category " +
                             std::to_string(static_cast<int>(category)) + ", kind " +
                             std::to_string(static_cast<int>(kind)));
  }
  Renderer()->ShowShootAnim(muzzle);
}

void PlayerRendererController::StartSpecial(const SpecialProperties& special) {
  if (!Renderer()) return;
  SpecialProperties shown = special;
  shown.IsLocalPlayer = IsMain();
  if (special.Name == "DashLifeSteal" || special.Name == "MeleeAttack") Renderer()->ShowLungeEffect();
  Renderer()->StartSpecialAnim(shown);
}

void PlayerRendererController::StopSpecial(const SpecialProperties& special) {
  if (!Renderer()) return;
  SpecialProperties shown = special;
  shown.IsLocalPlayer = IsMain();
  Renderer()->EndSpecialAnim(shown);
}

void PlayerRendererController::OnStartMeleeAttack() {
  if (!Renderer()) return;
  if (_playerController->PlayerProfile().CharacterKey != ChildKey) Renderer()->ShowLungeEffect();
  Renderer()->Character().OnStartMeleeAttack();
}

void PlayerRendererController::OnHitMeleeAttack(bool) {
  if (Renderer()) Renderer()->Character().OnFinishMeleeAttack();
}

void PlayerRendererController::StartEffect(EffectType type, float seconds) {
  if (Renderer()) Renderer()->StartEffect(type, seconds);
}
void PlayerRendererController::StopEffect(EffectType type) {
  if (Renderer()) Renderer()->StopEffect(type);
}

// ---- Aiming

SkillCategory PlayerRendererController::StyleOf(SkillCategory weapon) const {
  return Inventory() ? Inventory()->GetWeaponStyle(weapon) : weapon;
}

WeaponPose PlayerRendererController::PoseOf(SkillCategory weapon) const {
  if (StyleOf(weapon) == SkillCategory::Melee) return WeaponPose::Strike;
  if (weapon == SkillCategory::Bomb) return WeaponPose::ThrowBomb;
  if (weapon == SkillCategory::Spear) return WeaponPose::ThrowSpear;
  return WeaponPose::Shoot;
}

void PlayerRendererController::StopAimRotationImmediately() {
  _stopAim.Kill();
  if (Renderer() && !_lockedRotation) Renderer()->SetupRotation({});
}

void PlayerRendererController::StopAimRotation() {
  if (Renderer()) Renderer()->EndAim();
  LookAheadSoon();
}

void PlayerRendererController::LookAheadSoon() {
  if (_lockedRotation) return;
  _stopAim.Kill();
  _stopAim = DelayedCall(GetObject(), 0.2, [this] { StopAimRotationImmediately(); });
}

void PlayerRendererController::UpdateAimRotation(const SkillProfile&, Vec2 direction) {
  ForceAimRotation(direction);
  _stopAim.Kill();
  if (Renderer()) Renderer()->ShowAimAnim();
}

// Shortly after a shot, the animal looks ahead again, unless it aims again.
void PlayerRendererController::ForceAimRotation(Vec2 direction) {
  if (Renderer() && !_lockedRotation && direction != Vec2{})
    Renderer()->SetupRotation(Quat::LookRotation(ToVector3(direction)));
  LookAheadSoon();
}

void PlayerRendererController::CancelDynamicAim() {
  if (Renderer()) Renderer()->CancelAimAnim();
}

void PlayerRendererController::UpdateWeapon(InventorySlotType slot, const SkillProfile* skill,
                                            bool forceCreate) {
  if (!Renderer()) return;
  HeldWeapon weapon;
  if (skill) {
    if (!Skills().HasSkillObject(skill->Category(), skill->SubCategory())) return;
    const SkillObject& object = Skills().GetSkillObject(skill->Category(), skill->SubCategory());
    weapon = {slot, object.GetPrefabFromRarity(skill->Rarity()), object.GetTextureFromRarity(skill->Rarity()),
              PoseOf(skill->Category())};
  }
  if (_lockedWeaponChange) {
    _nextWeapon = weapon;
  } else {
    Renderer()->Character().ChangeWeapon(weapon, forceCreate && skill);
  }
}

void PlayerRendererController::UnlockWeaponChange() {
  _lockedWeaponChange = false;
  const auto weapon = std::exchange(_nextWeapon, std::nullopt);
  if (weapon && Renderer()) Renderer()->Character().ChangeWeapon(*weapon, false);
}

// Use the way in which this player uses the weapon, and not the main player's.
void PlayerRendererController::ShowHint(const SkillProfile& skill, const SkillHintProperties& properties) {
  if (!Renderer() || !Renderer()->GetObject().IsActiveInHierarchy()) return;
  Renderer()->Hints().ShowHint(skill, StyleOf(skill.Category()), properties);
}

void PlayerRendererController::HideAllHints() {
  if (Renderer()) Renderer()->Hints().HideAllHints();
}

void PlayerRendererController::HideHint(SkillCategory category, SkillSubCategory kind) {
  if (Renderer() && category == SkillCategory::Special && kind == SkillSubCategory::Invisibility)
    Renderer()->Hints().HideChameleonTongue();
}

// ---- Moving

void PlayerRendererController::SetMoving(bool isMoving) {
  _isMoving = isMoving;
  if (Renderer()) Renderer()->SetWalking(isMoving);
}
void PlayerRendererController::SetSwimming(bool isSwimming) {
  _isSwimming = isSwimming;
  if (Renderer()) Renderer()->SetIsOnWater(isSwimming);
}
void PlayerRendererController::SetOnFire(bool isOnFire) {
  _isOnFire = isOnFire;
}
void PlayerRendererController::SetAnimationSpeed(float factor) {
  if (Renderer()) Renderer()->Character().SetAnimationSpeed(factor);
}

void PlayerRendererController::OnForceAdded(MovementForceType type) {
  const bool isVisible = _visibilityStatus == VisibilityStatus::Visible;
  if (Renderer() && isVisible && type == MovementForceType::Dash) Renderer()->ShowDashEffect();
}

void PlayerRendererController::OnBiomeChange(BiomeType oldBiome, BiomeType newBiome) {
  if (Renderer() && IsBush(oldBiome) != IsBush(newBiome)) Renderer()->ShowBushEffect();
}

// ---- Others

void PlayerRendererController::ShowSticker(StickerType type) {
  std::string sprite = Core().Match.GameConfig->StickersConfig.GetStickerByType(type).Sprite;
  if (sprite.empty()) {
    WarnOnce(GetWorld(), "there is no sticker of the type " + std::to_string(static_cast<int>(type)));
  } else if (Renderer()) {
    Renderer()->ShowSticker(sprite);
  }
}

// Other players mustn't see how long a special lasts.
void PlayerRendererController::StartPlayerSkillCooldown(float seconds) {
  if (Renderer()) Renderer()->StartPlayerSkillCooldown(IsMain() ? seconds : 0);
}

}  // namespace Skelder
