#pragma once

#include "input/GameInputs.h"
#include "net/GameNetworkBehaviour.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

// Lets a player point something out to its team: an enemy, an item or a spot on the ground.
class TeamInputController final : public GameNetworkBehaviour {
public:
  // Where a finger has touched the picture, as a ray from the camera.
  void WorldRayInput(Vec3 from, Vec3 direction);

private:
  void OnCmdSendInput(const NotifyTeamInput& input);
  void OnBroadcastInput(const NotifyTeamInput& input);

  Skelder::Tick _nextMarkAt;  // on the server

  Command<NotifyTeamInput> CmdSendInput{this, "CmdSendInput", &TeamInputController::OnCmdSendInput};
  TargetRpc<NotifyTeamInput> TargetRpcBroadcastInput{this, "TargetRpcBroadcastInput",
                                                     &TeamInputController::OnBroadcastInput};
};

// The local player's, for the screen.
class TeamInputHolder final : public NetworkBehaviourHolder<TeamInputController> {
public:
  void WorldRayInput(Vec3 from, Vec3 direction) {
    if (Behaviour()) Behaviour()->WorldRayInput(from, direction);
  }
};

}  // namespace Skelder
