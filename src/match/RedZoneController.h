#pragma once

#include <unordered_map>

#include "engine/Signal.h"
#include "match/RedZone.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// A player's component implements this if the zone should spare the player for a while when it leaves the
// circle.
class IRedZoneTemporaryImmunity {
public:
  virtual ~IRedZoneTemporaryImmunity() = default;
  virtual float RedZoneStartDelayInSeconds() const = 0;
};

// The shrinking zone of a match. Server and clients calculate the circle, and the server hurts the players
// outside it.
class RedZoneController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server only, before the object is spawned.
  void SetupServer(Vec3 position, Skelder::Tick startTick, bool changePosition);
  // Server only: changes when the match starts. Has no effect after the start.
  void SetStartTick(Skelder::Tick startTick) { _startTick = startTick; }

  float Radius() const { return _zone.Radius(); }
  Vec3 Position() const { return _zone.Position(); }
  bool HasBegun() const { return _updated > Ticks(0); }
  bool StopUpdatingPosition() const { return Radius() < RedZone::MinimumRadius; }
  // `borderWidth` is the distance to the edge that bots keep.
  bool IsPositionSafe(Vec3 position, float borderWidth = 0) const {
    return _zone.IsPositionSafe(position, borderWidth);
  }

  // Ends the shrinking and the damage.
  void Stop();
  Signal<> OnStop;

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  void GiveDamage(const Ref<SceneObject>& player);

  Synced<Skelder::Tick> _startTick{this, Skelder::Tick(-1)};
  Synced<Vec2> _startPosition{this};
  Synced<bool> _changePosition{this, true};
  Synced<int32_t> _seed{this};

  RedZone _zone;
  Ticks _updated;  // how many ticks have been calculated
  Ticks _ticksToGiveDamage;
  // How long each player outside the circle has been there.
  std::unordered_map<Ref<SceneObject>, Ticks, RefHash, RefIdentical> _outside;
};

}  // namespace Skelder
