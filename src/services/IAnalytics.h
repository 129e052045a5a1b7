#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"
#include "engine/Tick.h"
#include "services/EventParameters.h"

namespace Skelder {

// The match's own folders tell events, so this header names their types without including them.
class ShopProduct;
enum class MatchState : uint8_t;
enum class MatchType : uint8_t;

// A skill that the player has taken up.
struct CollectWeaponEvent {
  std::string MatchId;
  std::string_view Weapon, Rarity;
  Vec2 Position;
  Tick At;
  bool IsSuccess = false;
};

// The player has put somebody out of the match, or was put out.
struct EliminationEvent {
  std::string MatchId, PlayerWeapons;
  std::string OtherChar;
  int32_t OtherLevel = 0, OtherTrophiesCharacter = 0, OtherTrophiesPlayer = 0;
  std::string OtherItems, OtherWeapons;
  bool OtherIsBot = false;
  int32_t HealthLeft = 0;  // the one's who lives
  Tick At;
  Vec2 Position;
};

struct MatchStartEvent {
  std::string MatchId;
  MatchType Type{};
  Vec2 Position;
  int32_t NumberForcedBots = -1, NumberOfBots = 0;
  int32_t BattleOrder = 0;  // how many matches the player has begun
};

struct PlayerEndMatchEvent {
  std::string MatchId;
  int32_t Placement = 0;
  Vec2 Position;
  MatchType Type{};
  int32_t FirstAttackTick = -1;  // when the player was first hurt, as far as known
  bool UsedHeal = false;
  float HitMissRatio = 0;
  int32_t Kills = 0;
  Tick At;
  float AverageFps = 0;
  int32_t BattleOrder = 0;
};

struct MatchRewardsEvent {
  std::string MatchId;
  int32_t Placement = 0;
  MatchType Type{};
  int32_t Gold = 0, TrophiesBefore = 0, TrophiesAfter = 0;
  bool WonChest = false, CouldHaveWonChest = false;
};

struct NetworkMatchStatusEvent {
  std::string MatchId;
  int32_t AveragePing = 0, MaxPing = 0, MinPing = 0;  // milliseconds
  Tick At;
};

struct OpenChestEvent {
  std::string ChestType;
  int32_t League = 0, Gold = 0, Gems = 0;
  int32_t GemCost = 0;  // for opening it early
  int64_t SecondsLeft = 0;
  std::vector<std::string> NewCharacters, NewItems;
};

// The game's events. This one keeps them to itself; whoever reports them overrides what it wants to know.
class IAnalytics {
public:
  virtual ~IAnalytics() = default;
  virtual void MetagameFailedToConnect() {}
  virtual void StartLoadingScreen() {}
  virtual void EndLoadingScreen() {}
  // The player has chosen where to land; both on the ground plane.
  virtual void LandingMiniGameAction(const std::string& /*matchId*/, Vec2 /*positionBefore*/,
                                     Vec2 /*positionAfter*/) {}
  virtual void CollectWeapon(const CollectWeaponEvent&) {}

  // Whether a new player gets a character, instead of choosing one.
  virtual void ABChoseRandomCharacter(bool) {}
  // A step of the lesson has begun, or is done. Each event is told once in a player's life.
  virtual void OneTimeEvent(const std::string& /*name*/) {}
  virtual void OnboardingStep(const std::string& /*stepName*/, const std::string& /*character*/) {}
  // The player wants to play; whether a match follows is another question.
  virtual void PlayButtonAttempt(MatchType) {}
  virtual void FindingMatch() {}
  virtual void FindingMatchFailed(const std::string& /*errorCode*/) {}
  virtual void ConnectingRoom(const std::string& /*address*/) {}
  virtual void ConnectedInRoom() {}

  virtual void ChangeName(const std::string& /*name*/) {}
  // The player is asked to rate the game, and has agreed.
  virtual void ShowRatingPopupQuestion() {}
  virtual void ShowRatingPopup() {}

  // The screen of a match
  virtual void PlayButton(MatchType, const std::string& /*matchId*/) {}
  virtual void CompletedLoadProgressScene() {}
  virtual void MatchStart(const MatchStartEvent&) {}
  virtual void KillAction(const EliminationEvent&) {}
  virtual void DeathAction(const EliminationEvent&) {}
  virtual void PlayerEndMatch(const PlayerEndMatchEvent&) {}
  virtual void MatchRewards(const MatchRewardsEvent&) {}
  virtual void WinChest(const std::string& /*chestType*/) {}
  virtual void SoftVariation(int32_t /*gold*/) {}
  virtual void HardVariation(int32_t /*gems*/) {}
  virtual void UpgradeCharacter(const std::string& /*character*/, int32_t /*gold*/) {}
  virtual void UpgradeItem(const std::string& /*item*/, int32_t /*gold*/) {}
  virtual void ChangedItemOnLoadout(const std::string& /*character*/,
                                    const std::vector<std::string>& /*itemsBefore*/,
                                    const std::vector<std::string>& /*itemsNow*/) {}
  virtual void LeagueChange(int32_t /*leagueBefore*/, int32_t /*trophiesDelta*/) {}
  virtual void StartOpeningChest(const std::string& /*chestType*/) {}
  virtual void OpenChest(const OpenChestEvent&) {}
  // The player looks at the trophy road.
  virtual void ChosedCharactersTrophyRoad() {}
  virtual void CollectButtonTrophyRoad(int32_t /*league*/, int32_t /*trophies*/, const std::string& /*newCharId*/) {}
  virtual void UnlockCharacter(const std::string& /*id*/) {}
  virtual void UnlockItem(const std::string& /*key*/) {}
  virtual void ShowShop() {}
  virtual void BuyAction(const std::string& /*location*/, const ShopProduct&) {}
  virtual void ExitSpectate(const std::string& /*matchId*/, float /*seconds*/, int32_t /*playersAlive*/) {}
  virtual void DisconnectedRoom(MatchState) {}
  virtual void NetworkClientError(const std::string& /*message*/, const std::string& /*screen*/) {}
  virtual void NetworkMatchStatus(const NetworkMatchStatusEvent&) {}
  // Told once: the device doesn't say these values, so that its graphics quality can't be chosen for it.
  virtual void QualityDataError(const EventParameters& /*unknown*/) {}
  // Told once: the device is weaker than any level of graphics quality asks for.
  virtual void BelowMinimumRequirement() {}
};

}  // namespace Skelder
