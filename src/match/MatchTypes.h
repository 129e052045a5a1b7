#pragma once

#include <cstdint>
#include <stdexcept>
#include <string_view>

#include "engine/Fields.h"

namespace Skelder {

// The kind of match that this process plays.
enum class MatchType : uint8_t {
  None = 0,
  TutorialOnboarding = 1,  // the lesson, on the device
  Server = 2,              // a match on a dedicated server, in any mode
  MultiplayerSolo = 3,     // the client's side of a match on a server
  MultiplayerTeam = 4,
  LocalSolo = 5,  // on the device
  LocalTeam = 6,
  LocalTryChar = 7,   // for trying out a character
  TutorialMatch = 8,  // the two matches against bots after the lesson
};

// The mode that a player chooses in the menu. Onboarding and Test can't be chosen there.
enum class GameMode : int32_t { Solo = 0, Duo = 1, Train = 2, Onboarding = 3, Test = 4 };
constexpr auto EnumTable(GameMode) {
  using enum GameMode;
  return EnumNames<GameMode>(
      {{"Solo", Solo}, {"Duo", Duo}, {"Train", Train}, {"Onboarding", Onboarding}, {"Test", Test}});
}

constexpr bool IsOnboardingMatch(MatchType type) {
  return type == MatchType::TutorialOnboarding;
}

constexpr bool IsTutorialMatch(MatchType type) {
  return type == MatchType::TutorialOnboarding || type == MatchType::TutorialMatch;
}

// Players can leave these matches at any time, without a result.
constexpr bool CloseableMatch(MatchType type) {
  return type == MatchType::LocalSolo || type == MatchType::LocalTeam || type == MatchType::LocalTryChar;
}

constexpr bool IsLocalMatch(MatchType type) {
  return CloseableMatch(type) || IsTutorialMatch(type);
}

constexpr bool ShouldShowResultsView(MatchType type) {
  return !CloseableMatch(type) && !IsOnboardingMatch(type);
}

constexpr int NumberOfPlayersPerTeam(GameMode mode) {
  return mode == GameMode::Duo ? 2 : 1;
}

// The backend's name for a mode. It only knows the modes that the menu offers.
constexpr std::string_view GameModeString(GameMode mode) {
  switch (mode) {
    case GameMode::Solo:
      return "solo";
    case GameMode::Duo:
      return "duo";
    case GameMode::Train:
      return "train";
    default:
      throw std::out_of_range("mode: the backend has no name for this game mode");
  }
}

}  // namespace Skelder
