#pragma once

#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// Commands with which a tester changes a running match. Each player and spectator has this component, and the
// server ignores the commands unless cheats are allowed.
class DebugInputController final : public GameNetworkBehaviour {
  void OnCmdKillBots();
  void OnCmdKillTeam();
  void OnCmdTakeDamage();
  void OnCmdHeal();

public:
  Command<> CmdKillBots{this, "CmdKillBots", &DebugInputController::OnCmdKillBots};  // guards too
  // All but the player itself
  Command<> CmdKillTeam{this, "CmdKillTeam", &DebugInputController::OnCmdKillTeam};
  Command<> CmdTakeDamage{this, "CmdTakeDamage", &DebugInputController::OnCmdTakeDamage};
  Command<> CmdHeal{this, "CmdHeal", &DebugInputController::OnCmdHeal};
};

}  // namespace Skelder
