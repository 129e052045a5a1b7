#pragma once

#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// Lets a tester act on a running match. Every player and spectator has it; a server obeys only where cheats
// are switched on.
class DebugInputController final : public GameNetworkBehaviour {
  void OnCmdKillBots();
  void OnCmdKillTeam();
  void OnCmdTakeDamage();
  void OnCmdHeal();

public:
  Command<> CmdKillBots{this, "CmdKillBots", &DebugInputController::OnCmdKillBots};  // guards as well
  Command<> CmdKillTeam{this, "CmdKillTeam", &DebugInputController::OnCmdKillTeam};  // but not the own player
  Command<> CmdTakeDamage{this, "CmdTakeDamage", &DebugInputController::OnCmdTakeDamage};
  Command<> CmdHeal{this, "CmdHeal", &DebugInputController::OnCmdHeal};
};

}  // namespace Skelder
