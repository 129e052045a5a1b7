#include "net/NetworkProximityController.h"

namespace Skelder {

// A client sees from each of its objects: the downed from their own place and from that of whom they watch.
bool NetworkProximityController::OnCheckObserver(NetworkConnection& connection) {
  bool observes = false;
  for (NetworkIdentity* player : connection.Owned()) observes |= IsObservedBy(*player);
  return observes;
}

bool NetworkProximityController::IsObservedBy(NetworkIdentity& player) {
  Skelder::NetId id = player.Id();
  if (_forcedObservers.contains(id)) return true;
  if (denyAllObservers && &player != Identity()) return false;

  float distance = (player.GetObject().Position() - GetObject().Position()).SqrLength();
  auto within = [&](int32_t range) {
    return distance < static_cast<float>(range) * static_cast<float>(range);
  };
  if (within(visRange)) {
    _currentObservers.insert(id);
  } else if (!within(visRange + visRangeThreshold)) {
    _currentObservers.erase(id);
  }
  return _currentObservers.contains(id);
}

bool NetworkProximityController::OnRebuildObservers(std::vector<NetworkConnection*>& observers, bool) {
  for (const auto& connection : GetNetwork().Server.Connections())
    if (connection->IsReady() && OnCheckObserver(*connection)) observers.push_back(connection.get());
  return true;
}

float NetworkProximityController::RebuildInterval() const {
  return visUpdateInterval;
}

void NetworkProximityController::OnSetLocalVisibility(bool visible) {
  GetObject().Each<INetworkProximityRenderer>(
      [visible](INetworkProximityRenderer& renderer) { renderer.OnSetLocalVisibility(visible); });
}

}  // namespace Skelder
