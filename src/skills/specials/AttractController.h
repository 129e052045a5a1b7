#pragma once

#include "engine/Fields.h"
#include "engine/physics/CollisionSpace.h"
#include "net/GameNetworkBehaviour.h"
#include "skills/drops/ItemChoice.h"

namespace Skelder {

class DroppableController;

// The chameleon's tongue. From time to time it pulls the best item in front of the player towards the player,
// who can then pick it up as usual. The server chooses the item. Server and clients move it themselves, and
// the server says where it ends.
class AttractController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  const DroppableController* AttractingObject() const { return _pull ? _pull->Item.Get() : nullptr; }

protected:
  void FixedUpdateLoop() override;
  void DisableCallback() override { LetGo(); }

private:
  struct Pull {
    Ref<DroppableController> Item;
    Vec3 From;
    Skelder::Tick Start, SeenAt;  // a client hears of it later
  };
  void Search();
  void Begin(uint32_t item, Skelder::Tick start);
  void Continue();
  void LetGo();
  void ShowTongue(Ticks passed) const;
  std::optional<CastHit> FindWall(Vec3 direction, float distance) const;
  Vec3 AttractingToPosition() const;
  // The tongue comes out in the first half of this time and goes back in the second.
  Ticks TimeToAttract() const { return Ticks::TruncatedFromSeconds(_timeToAttractInSeconds); }
  Ticks HalfTimeToAttract() const { return Ticks(RoundHalfEven(TimeToAttract().Count * 0.5f)); }

  Rpc<uint32_t, Skelder::Tick> RpcClientPrepareToAttract{this, "RpcClientPrepareToAttract",
                                                         &AttractController::Begin};

  // Set by the template.
  ItemWish _items;
  float _cooldownInSeconds = 4;
  float _timeToAttractInSeconds = 0.5f;
  float _angleToCatchObjects = 60;    // of the whole cone, in degrees
  float _offsetToLeaveObject = 0.8f;  // distance in front of the player
  int16_t _ticksToFollowPlayerAfterAnimation = 8;

  std::optional<Pull> _pull;
  Skelder::Tick _nextSearch;

public:
  static constexpr auto Fields = FieldList(
      Field("Items", &AttractController::_items),
      Field("CooldownInSeconds", &AttractController::_cooldownInSeconds),
      Field("TimeToAttractInSeconds", &AttractController::_timeToAttractInSeconds),
      Field("AngleToCatchObjects", &AttractController::_angleToCatchObjects),
      Field("OffsetToLeaveObject", &AttractController::_offsetToLeaveObject),
      Field("TicksToFollowPlayerAfterAnimation", &AttractController::_ticksToFollowPlayerAfterAnimation));
};

}  // namespace Skelder
