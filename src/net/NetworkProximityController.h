#pragma once

#include <set>

#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// In a match inside the client, NetworkProximityController tells the object's renderers through this whether
// the player is near enough to see the object.
class INetworkProximityRenderer {
public:
  virtual ~INetworkProximityRenderer() = default;
  virtual void OnSetLocalVisibility(bool visible) = 0;
};

// Interest management: a client observes this object while its player is near, or always when the object
// names that player.
class NetworkProximityController final : public GameNetworkBehaviour, public IObserverPolicy {
public:
  int32_t visRange = 10;           // a player that comes nearer begins to observe
  int32_t visRangeThreshold = 20;  // and ceases so much further out
  float visUpdateInterval = 1;     // seconds until the server looks again who is near
  bool denyAllObservers = false;   // only the object's own player
  static constexpr auto Fields =
      FieldList(Field("visRange", &NetworkProximityController::visRange),
                Field("visRangeThreshold", &NetworkProximityController::visRangeThreshold),
                Field("visUpdateInterval", &NetworkProximityController::visUpdateInterval),
                Field("denyAllObservers", &NetworkProximityController::denyAllObservers));

  // `player` is the network id of a player's object. The change takes effect with the next update.
  void AddForcedObserver(Skelder::NetId player) { _forcedObservers.insert(player); }
  void RemoveForcedObserver(Skelder::NetId player) { _forcedObservers.erase(player); }

  bool OnCheckObserver(NetworkConnection& connection) override;
  bool OnRebuildObservers(std::vector<NetworkConnection*>& observers, bool initialize) override;
  void OnSetLocalVisibility(bool visible) override;
  float RebuildInterval() const override;

private:
  bool IsObservedBy(NetworkIdentity& player);

  std::set<Skelder::NetId> _forcedObservers;
  std::set<Skelder::NetId> _currentObservers;
};

}  // namespace Skelder
