#pragma once

#include "core/GameBehaviour.h"
#include "engine/net/NetworkIdentity.h"
#include "input/GameInputs.h"

namespace Skelder {

// A mark at a place that a player has pointed out to its team. Each team-mate's client shows its own copy for
// a few seconds. The object has the tag "TeamNotification".
class TeamNotificationController final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  void Setup(NetId creator, NotifyTeamType type, Ticks duration) {
    _netId = creator;
    _type = type;
    TicksDuration = duration;
  }
  NetId GetCreatorNetId() const { return _netId; }
  NotifyTeamType Type() const { return _type; }

  // The time that is left. The mark disappears one step after it has run out.
  Ticks TicksDuration;
  void Invalidate() { TicksDuration = {}; }

protected:
  void FixedUpdateLoop() override {
    TicksDuration = TicksDuration - Ticks(1);
    if (TicksDuration <= Ticks()) GetWorld().Destroy(&GetObject());
  }

private:
  NetId _netId = 0;
  NotifyTeamType _type = NotifyTeamType::None;
};

}  // namespace Skelder
