#pragma once

#include <map>

#include "engine/Signal.h"
#include "match/RedZone.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// On a player that the zone spares for a while whenever it steps out of the circle.
class IRedZoneTemporaryImmunity {
public:
  virtual ~IRedZoneTemporaryImmunity() = default;
  virtual float RedZoneStartDelayInSeconds() const = 0;
};

// The shrinking zone of a match: from the start on, every side computes the circle by itself, and the server
// hurts whoever is outside.
class RedZoneController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server, before it is spawned
  void SetupServer(Vec3 position, Skelder::Tick startTick, bool changePosition);
  // Server: the match starts at another time than was planned. Not once it has started.
  void SetStartTick(Skelder::Tick startTick) { _startTick = startTick; }

  float Radius() const { return _zone.Radius(); }
  Vec3 Position() const { return _zone.Position(); }
  bool HasBegun() const { return _updated > Ticks(0); }
  bool StopUpdatingPosition() const { return Radius() < RedZone::MinimumRadius; }
  // Bots keep a distance from the border.
  bool IsPositionSafe(Vec3 position, float borderWidth = 0) const {
    return _zone.IsPositionSafe(position, borderWidth);
  }

  // It neither shrinks nor hurts any more.
  void Stop();
  Signal<> OnStop;

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  void GiveDamage(SceneObject& player);

  Synced<Skelder::Tick> _startTick{this, Skelder::Tick(-1)};
  Synced<Vec2> _startPosition{this};
  Synced<bool> _changePosition{this, true};
  Synced<int32_t> _seed{this};

  RedZone _zone;
  Ticks _updated;  // so many ticks of the zone have been played
  Ticks _ticksToGiveDamage;
  std::map<Skelder::NetId, Ticks> _outside;  // for how long without a break
};

}  // namespace Skelder
