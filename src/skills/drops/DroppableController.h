#pragma once

#include <optional>

#include "engine/physics/Collider.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/SkillProfile.h"

namespace Skelder {

class CollisionTriggerController;
class GameInventoryController;

// A skill that lies on the ground. Whoever stands on it for long enough takes it up; when something is given
// up for it, that lies here instead, a few steps away. The server decides, clients show how far the taking up
// has come.
class DroppableController final : public GameNetworkBehaviour,
                                  public IGameFixedUpdateObserver,
                                  public ITriggerObserver {
public:
  // Server, before the item is spawned
  void SetSkillProfile(const SkillProfile& skill);
  // Server: it comes flying from there.
  void OnPlayerDiedDrop(Vec3 from) {
    if (OnServer()) RpcOnPlayerDiedDrop(from);
  }

  // Server: something has moved it, and leaves it where it is.
  void StayHere() {
    if (OnServer() && !IsClient()) RpcStayAt(GetObject().Position());
  }

  // None on a client before the item has started
  const std::optional<Skelder::SkillProfile>& SkillProfile() const { return _skillProfile; }
  bool HasAnyPlayerOnTopOf() const;
  // A chameleon's tongue pulls it.
  bool IsBeingAttracted = false;

  void OnTriggerEnter(Collider&) override { SetEnabled(true); }
  void OnTriggerExit(Collider& other) override;

protected:
  void AwakeCallback() override;
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  template <class Visit>
  void ForEachPlayerInside(Visit&& visit);
  void Swap(const Skelder::SkillProfile& givenUp);
  void Vanish();
  void OnChangeSkillProfile(const ProfileDataStruct& data);
  void OnFlyFrom(Vec3 from);
  void OnDropSwap(Vec3 to);
  void OnStayAt(Vec3 place) { GetObject().SetPosition(place); }

  Synced<ProfileDataStruct> _skillDataProfile{this, &DroppableController::OnChangeSkillProfile};
  Rpc<Vec3> RpcOnPlayerDiedDrop{this, "RpcOnPlayerDiedDrop", &DroppableController::OnFlyFrom};
  Rpc<Vec3> RpcOnDropSwap{this, "RpcOnDropSwap", &DroppableController::OnDropSwap};
  Rpc<Vec3> RpcStayAt{this, "RpcStayAt", &DroppableController::OnStayAt};

  std::optional<Skelder::SkillProfile> _skillProfile;
  CollisionTriggerController* _insiders = nullptr;
};

// Server: puts an item on the ground.
SceneObject& SpawnDroppable(World& world, const SkillProfile& skill, Vec3 position);
// Server: the item flies out of somebody and lands on a free place nearby.
void DropItem(SceneObject& from, const SkillProfile& skill);

}  // namespace Skelder
