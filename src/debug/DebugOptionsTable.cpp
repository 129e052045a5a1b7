#include "debug/DebugOptionsTable.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/PlayerPreferences.h"

namespace Skelder {

namespace {

bool HasNotch(const ScreenInfo& screen) {
  constexpr int roundedCorners = 2;  // in pixels; smaller insets are no notch
  return std::abs(static_cast<int>(screen.SafeArea.Width) - screen.Width) > roundedCorners;
}

std::string Describe(const ScreenInfo& screen) {
  const auto size = [](int width, int height) {
    return std::to_string(width) + "/" + std::to_string(height);
  };
  return "Screen " + size(screen.Width, screen.Height) + " | ScreenSafe " +
         size(static_cast<int>(screen.SafeArea.Width), static_cast<int>(screen.SafeArea.Height));
}

DebugOption::Number NumberIn(int32_t& value, int32_t least = std::numeric_limits<int32_t>::min(),
                             int32_t most = std::numeric_limits<int32_t>::max()) {
  return {[&value] { return value; },
          [&value, least, most](int32_t wanted) { value = std::clamp(wanted, least, most); }};
}

}  // namespace

std::vector<DebugOption> DebugOptionsTable(World& world, const IWindow& window) {
  using Shown = DebugOption::Shown;
  using Number = DebugOption::Number;
  using Button = DebugOption::Button;
  DebugOptions& debug = DebugOptions::Of(world);
  auto& player = world.Service<PlayerPreferences>();
  const auto press = [](Signal<>& pressed) { return Button([&pressed] { pressed(); }); };
  constexpr int32_t longestWait = 10'000, all = 100, longestLerp = 60;
  return {
      {"Info", "HasNotch", Shown([&window] { return HasNotch(window.Screen()) ? "yes" : "no"; })},
      {"Info", "ScreenInfo", Shown([&window] { return Describe(window.Screen()); })},

      {"Debug", "NumberOfMatchesPlayed",
       Number{[&player] { return player.NumberOfMatchesPlayed.Get(); },
              [&player](int32_t matches) { player.NumberOfMatchesPlayed = matches; }}},
      {"Debug", "FullLife", &debug.FullLife},
      {"Debug", "NoGameUI", &debug.NoGameUI},
      {"Debug", "ZeroCooldown", &debug.ZeroCooldown},
      {"Debug", "AverageBots", &debug.AverageBots},
      {"Debug", "BotValue", NumberIn(debug.BotValue)},
      {"Debug", "RemoveAlreadyChangedNameKey",
       Button([&player] { player.AlreadyChangedPlayerName = false; })},
      {"Debug", "LocalMatch", press(debug.StartLocalMatch)},
      {"Debug", "KillAllBots", press(debug.KillAllBotsCallback)},

      {"Metagame", "CharLevel", NumberIn(debug.CharLevel)},
      {"Metagame", "UnlockAllCharacters", press(debug.UnlockAllCharactersCallback)},
      {"Metagame", "UnlockAllItems", press(debug.UnlockAllItemsCallback)},

      {"Tutorial", "CompleteTutorial", press(debug.CompleteTutorialCallback)},
      {"Tutorial", "CompleteSingleTutorialStep", press(debug.CompleteTutorialStepCallback)},
      {"Tutorial", "ResetPlayer", press(debug.ResetPlayerCallback)},

      {"MockedTeam", "InviteRandomFriendToTeam", press(debug.InviteRandomFriendToTeamCallback)},
      {"MockedTeam", "AcceptRandomTeamInvite", press(debug.AcceptRandomTeamInviteCallback)},
      {"MockedTeam", "RefreshActualTeam", press(debug.RefreshActualTeamCallback)},
      {"MockedTeam", "JoinRandomTeam", press(debug.JoinRandomTeamCallback)},
      {"MockedTeam", "LeaveTeam", press(debug.LeaveTeamCallback)},
      {"MockedTeam", "CreateTeam", press(debug.CreateTeamCallback)},
      {"MockedTeam", "ReceivedTeamInvite", press(debug.ReceivedTeamInviteCallback)},

      {"Networking", "InLatencyMs", NumberIn(debug.InLatencyMs, 0, longestWait)},
      {"Networking", "OutLatencyMs", NumberIn(debug.OutLatencyMs, 0, longestWait)},
      {"Networking", "InLoss", NumberIn(debug.InLoss, 0, all)},
      {"Networking", "OutLossMs", NumberIn(debug.OutLossMs, 0, all)},
      {"Networking", "UseCustomLerp", &debug.UseCustomLerp},
      {"Networking", "Lerp", NumberIn(debug.Lerp, 0, longestLerp)},
  };
}

}  // namespace Skelder
