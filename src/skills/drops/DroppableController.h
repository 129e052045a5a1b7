#pragma once

#include <optional>

#include "engine/physics/Collider.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/SkillProfile.h"

namespace Skelder {

class CollisionTriggerController;
class GameInventoryController;

// A skill that lies on the ground. A player who stands on it for long enough takes it. If the player gives up
// another skill for it, that one then lies nearby instead. The server decides, and clients show the progress.
class DroppableController final : public GameNetworkBehaviour,
                                  public IGameFixedUpdateObserver,
                                  public ITriggerObserver {
public:
  // Server only, before the object is spawned.
  void SetSkillProfile(const SkillProfile& skill);
  // Server only: the item flies here from `from`.
  void OnPlayerDiedDrop(Vec3 from) {
    if (OnServer()) RpcOnPlayerDiedDrop(from);
  }

  // Server only: something has moved the item, and this is its new place.
  void StayHere() {
    if (OnServer() && !IsClient()) RpcStayAt(GetObject().Position());
  }

  // On a client, empty until the item has started.
  const std::optional<Skelder::SkillProfile>& SkillProfile() const { return _skillProfile; }
  bool HasAnyPlayerOnTopOf() const;
  // True while a chameleon's tongue pulls the item.
  bool IsBeingAttracted = false;

  void OnTriggerEnter(Collider& other) override;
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

// Server only: puts an item on the ground.
SceneObject& SpawnDroppable(World& world, const SkillProfile& skill, Vec3 position);
// Server only: `from` drops the item, which lands on a free place nearby, in sight.
void DropItem(SceneObject& from, const SkillProfile& skill);
// The same, but the item can also land behind a rock or a wall, if a way leads there.
void ScatterItem(SceneObject& from, const SkillProfile& skill);

}  // namespace Skelder
