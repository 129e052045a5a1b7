#pragma once

#include "characters/HitController.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/Owner.h"
#include "skills/SkillTypes.h"
#include "skills/projectiles/Flight.h"
#include "skills/projectiles/Shot.h"

namespace Skelder {

// All properties of a shot. They are sent once, when it is spawned.
struct ProjectileProperties : Owner, Flight {
  int32_t AttackId = 0;  // the same for all pieces of one shot, which count as one hit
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

// A bullet, pellet, spear or arrow. Server and clients move it by the same properties, and each looks for
// hits. Clients show their own hits at once, but only the server's hits count.
class ProjectileController : public GameNetworkBehaviour,
                             public ICollisionCheckerInterface,
                             public IGameFixedUpdateObserver {
public:
  // Server only, before the object is spawned.
  void SetupProjectile(const ProjectileProperties& properties) { _projectileProperties = properties; }
  const Skelder::ProjectileProperties& ProjectileProperties() const { return _projectileProperties; }

  float CalculateTravelledDistancePercentage() const;
  bool CollideWithPoint(Vec3 point) const override;
  bool CollidingWithCollider(const Collider& collider) const override;

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;
  virtual void EndOnServer();
  // Informs all clients how the shot has ended.
  void TellEnd();
  // Clients only: shows the end once, when either the client's own calculation or the server's message says
  // so.
  void ShowEnd();
  virtual void OnEndShown() {}
  virtual void OnServerMissed();

  Ref<SceneObject> _owner;      // null if the shooter has left
  Ref<SceneObject> _hitPlayer;  // what the shot has run into

private:
  Vec3 PlaceAt(Skelder::Tick tick) const;
  HitController::HitTest ReachAfter(Vec3 way) const;
  // Moves the shot and checks for hits.
  bool CheckCollision();
  void Strike(SceneObject& struck, Vec3 point);
  void OnServerCollide(Skelder::NetId hitNetId, Vec2 collision);

  Synced<Skelder::ProjectileProperties> _projectileProperties{this};
  Rpc<Skelder::NetId, Vec2> RpcOnServerCollide{this, "RpcOnServerCollide",
                                               &ProjectileController::OnServerCollide};
  Rpc<> RpcOnServerMissed{this, "RpcOnServerMissed", &ProjectileController::OnServerMissed};

  bool _isColliding = false;
  bool _hasShownEnd = false;
};

}  // namespace Skelder
