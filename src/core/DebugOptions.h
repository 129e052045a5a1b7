#pragma once

#include <cstdint>

#include "engine/Signal.h"
#include "engine/World.h"

namespace Skelder {

// Switches, numbers and buttons for testers. The debug panel shows them; whatever part of the game is alive
// reads the values and answers the buttons. They last as long as the process.
struct DebugOptions {
  // From CHEATS_ENABLED when the game starts. Without it there is no panel, and matches on this device refuse
  // cheats.
  bool CheatsEnabled = false;

  // Read by the match server, where it allows cheats
  bool FullLife = false;     // people who join are invincible
  bool AverageBots = false;  // bots play as well as the people in the match, not as well as they can
  int32_t BotValue = -1;     // or as well as people of so many trophies

  // Read on the device
  int32_t CharLevel = -1;     // of the own character in matches on this device, from 0; -1 is its real one
  bool NoGameUI = false;      // the next match shows no controls
  bool ZeroCooldown = false;  // the own skills are free at once after each use
  int32_t InLatencyMs = 0, OutLatencyMs = 0;
  int32_t InLoss = 0, OutLossMs = 0;  // both in percent
  bool UseCustomLerp = false;
  int32_t Lerp = 0;  // ticks

  Signal<> StartLocalMatch, KillAllBotsCallback;
  Signal<> ResetPlayerCallback, CompleteTutorialCallback, CompleteTutorialStepCallback;
  Signal<> UnlockAllCharactersCallback, UnlockAllItemsCallback;
  Signal<> InviteRandomFriendToTeamCallback, AcceptRandomTeamInviteCallback, RefreshActualTeamCallback,
      JoinRandomTeamCallback, LeaveTeamCallback, CreateTeamCallback, ReceivedTeamInviteCallback;

  static DebugOptions& Of(World& world) {
    DebugOptions* options = world.FindService<DebugOptions>();
    return options ? *options : world.AddService<DebugOptions>();
  }
};

}  // namespace Skelder
