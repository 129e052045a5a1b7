#pragma once

#include "core/GameBehaviour.h"

namespace Skelder {

class HealthController;
class PlayerController;

// On the server, on a player that was knocked down: revives it once a team-mate has stood in it long enough.
class RevivalController final : public GameBehaviour, public IGameFixedUpdateObserver {
protected:
  void AwakeCallback() override;
  void FixedUpdateLoop() override;

private:
  bool CanRevive(const SceneObject& candidate) const;

  PlayerController* _playerController = nullptr;
  HealthController* _healthController = nullptr;
};

}  // namespace Skelder
