#pragma once

#include "characters/HitController.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/Owner.h"
#include "skills/SkillTypes.h"
#include "skills/projectiles/Flight.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

// All that makes a shot what it is. It travels once, with the shot.
struct ProjectileProperties : Owner, Flight {
  int32_t AttackId = 0;  // shared by all pieces of one shot, which hurt and push once
  int16_t Damage = 0;
  float ProjectileRadius = 0;
  float Knockback = 0;
  SkillCategory Category = SkillCategory::None;
  SkillSubCategory SubCategory = SkillSubCategory::None;
  SkillRarity Rarity = SkillRarity::None;
  bool HasSlow = false;

  static constexpr auto Fields = FieldListWith(
      Owner::Fields, Field("AttackId", &ProjectileProperties::AttackId),
      Field("SpawnTick", &ProjectileProperties::SpawnTick), Field("Damage", &ProjectileProperties::Damage),
      Field("ProjectileRadius", &ProjectileProperties::ProjectileRadius),
      Field("Speed", &ProjectileProperties::Speed), Field("MaxDistance", &ProjectileProperties::MaxDistance),
      Field("FirstSpeed", &ProjectileProperties::FirstSpeed),
      Field("Knockback", &ProjectileProperties::Knockback), Field("Dir", &ProjectileProperties::Dir),
      Field("Origin", &ProjectileProperties::Origin), Field("Category", &ProjectileProperties::Category),
      Field("SubCategory", &ProjectileProperties::SubCategory),
      Field("HasSlow", &ProjectileProperties::HasSlow), Field("Rarity", &ProjectileProperties::Rarity));
};

// A bullet, pellet, spear or arrow. Server and clients fly it by the same properties and each looks for what
// it hits: clients show theirs at once, the server's counts.
class ProjectileController : public GameNetworkBehaviour,
                             public ICollisionCheckerInterface,
                             public IGameFixedUpdateObserver {
public:
  // Server, before it is spawned
  void SetupProjectile(const ProjectileProperties& properties) { _projectileProperties = properties; }
  const Skelder::ProjectileProperties& ProjectileProperties() const { return _projectileProperties; }

  float CalculateTravelledDistancePercentage() const;
  bool CollideWithPoint(Vec3 point) const override;
  bool CollidingWithCollider(const Collider& collider) const override;

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;
  virtual void EndOnServer();
  // Tells everybody how it has ended.
  void TellEnd();
  // Clients, once: by their own flight or by the server's word, whichever comes first.
  void ShowEnd();
  virtual void OnEndShown() {}
  virtual void OnServerMissed();

  Ref<SceneObject> _owner;  // none once it has left

private:
  Vec3 PlaceAt(Skelder::Tick tick) const;
  HitController::HitTest ReachAfter(Vec3 way) const;
  // Moves on, and hits what is there.
  bool CheckCollision();
  void Strike(SceneObject& struck, Vec3 point);
  void OnServerCollide(Skelder::NetId hitNetId, Vec2 collision);

  Synced<Skelder::ProjectileProperties> _projectileProperties{this};
  Rpc<Skelder::NetId, Vec2> RpcOnServerCollide{this, "RpcOnServerCollide",
                                               &ProjectileController::OnServerCollide};
  Rpc<> RpcOnServerMissed{this, "RpcOnServerMissed", &ProjectileController::OnServerMissed};

  Ref<SceneObject> _hitPlayer;
  bool _isColliding = false;
  bool _hasShownEnd = false;
};

}  // namespace Skelder
