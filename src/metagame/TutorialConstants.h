#pragma once

#include <array>
#include <cstdint>

namespace Skelder {

enum class MetagameTutorialStepType : uint8_t {
  SelectCharacterName = 0,
  Onboarding = 1,
  MatchBot1 = 2,
  MatchBot2 = 3,
  NumSteps = 4,
  Complete = 255
};

constexpr MetagameTutorialStepType NextTutorialStep(MetagameTutorialStepType step) {
  const int next = static_cast<int>(step) + 1;  // No step follows 255, not even 0.
  return next >= static_cast<int>(MetagameTutorialStepType::NumSteps)
             ? MetagameTutorialStepType::Complete
             : static_cast<MetagameTutorialStepType>(next);
}
constexpr bool IsOnBotMatchTutorialStep(MetagameTutorialStepType step) {
  return step == MetagameTutorialStepType::MatchBot1 || step == MetagameTutorialStepType::MatchBot2;
}

// The currencies at the start of the first run, and its rewards.
namespace TutorialConstants {
inline constexpr int32_t InitialGold = 50;
inline constexpr int32_t InitialGems = 40;
inline constexpr int32_t GoldReward = 50;
inline constexpr int32_t TrophiesReward = 42;
inline constexpr const char* ChestReward = "tutorial";
inline constexpr float OnboardingPlayerLifePercent = 3;  // a factor for the player's health
inline constexpr std::array InitialCharacters = {"gorilla", "cat", "kangaroo"};
}  // namespace TutorialConstants

}  // namespace Skelder
