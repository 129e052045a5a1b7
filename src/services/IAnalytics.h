#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"
#include "engine/Tick.h"
#include "services/EventParameters.h"

namespace Skelder {

// The folders of the match include this header to report events. It therefore declares their types instead of
// including them.
class ShopProduct;
struct MetagameChestContent;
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

// The player has killed somebody, or was killed.
struct EliminationEvent {
  std::string MatchId, PlayerWeapons;
  std::string OtherChar;
  int32_t OtherLevel = 0, OtherTrophiesCharacter = 0, OtherTrophiesPlayer = 0;
  std::string OtherItems, OtherWeapons;
  bool OtherIsBot = false;
  int32_t HealthLeft = 0;  // the health of the survivor
  Tick At;
  Vec2 Position;
};

struct MatchStartEvent {
  std::string MatchId;
  MatchType Type{};
  Vec2 Position;
  int32_t NumberForcedBots = -1, NumberOfBots = 0;
  int32_t BattleOrder = 0;  // the number of matches that the player has started
};

struct PlayerEndMatchEvent {
  std::string MatchId;
  int32_t Placement = 0;
  Vec2 Position;
  MatchType Type{};
  int32_t FirstAttackTick = -1;  // when the player was first hurt; -1 if unknown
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
  int32_t AveragePing = 0, MaxPing = 0, MinPing = 0;  // in milliseconds
  Tick At;
};

// What players do, with one operation for each kind of event. This class ignores the events, which suits
// tests and matches without a player. metagame/Analytics.h reports them.
class IAnalytics {
public:
  virtual ~IAnalytics() = default;

  // The game's start and its connection to the backend
  virtual void StartSession() {}
  virtual void EnterForeground() {}
  virtual void EnterBackground() {}
  virtual void StartLoadingScreen() {}
  virtual void EndLoadingScreen() {}
  virtual void ShowForceUpdatePopup() {}
  virtual void ConnectingQuenta(const std::string& /*host*/) {}
  virtual void ReconnectingQuenta() {}
  virtual void ConnectedQuenta() {}
  virtual void ConnectQuentaFailed() {}
  virtual void AuthenticatedPlayer() {}
  virtual void AuthenticatePlayerFailed(const std::string& /*errorCode*/) {}
  virtual void UserNotFound(const std::string& /*userId*/) {}
  virtual void MetagameFailedToConnect() {}
  // Events without an operation of their own: steps of the start and of the lesson, and devices that are too
  // weak. Each is reported once in a player's life.
  virtual void OneTimeEvent(const std::string& /*name*/, const EventParameters* /*parameters*/ = nullptr) {}

  // The lesson. Some new players get a random character instead of choosing one.
  virtual void ABChoseRandomCharacter(bool /*isChosen*/) {}
  virtual void OnboardingStep(const std::string& /*stepName*/, const std::string& /*character*/) {}

  // The menus
  virtual void ChangeName(const std::string& /*name*/) {}
  virtual void ShowRatingPopupQuestion() {}
  virtual void ShowRatingPopup() {}  // the player has agreed to rate the game
  virtual void UpgradeCharacter(const std::string& /*character*/, int32_t /*gold*/) {}
  virtual void UpgradeItem(const std::string& /*item*/, int32_t /*gold*/) {}
  virtual void ChangedItemOnLoadout(const std::string& /*character*/,
                                    const std::vector<std::string>& /*itemsBefore*/,
                                    const std::vector<std::string>& /*itemsNow*/) {}
  virtual void ChosedCharactersTrophyRoad() {}  // the player looks at the trophy road
  virtual void CollectButtonTrophyRoad(int32_t /*league*/, int32_t /*trophies*/,
                                       const std::string& /*newCharId*/) {}

  // Chests, the shop, and what the player gains and spends
  virtual void WinChest(const std::string& /*chestType*/) {}
  virtual void StartOpeningChest(const std::string& /*chestType*/, int32_t /*league*/) {}
  // A chest from a match. `gems` is the price for opening it early.
  virtual void OpenChest(const MetagameChestContent&, int32_t /*league*/, int32_t /*gems*/,
                         int64_t /*secondsLeft*/) {}
  virtual void ShowShop() {}
  virtual void BuyAction(const std::string& /*location*/, const ShopProduct&) {}
  virtual void SoftVariation(int32_t /*gold*/) {}
  virtual void HardVariation(int32_t /*gems*/) {}
  virtual void UnlockCharacter(const std::string& /*id*/) {}
  virtual void UnlockItem(const std::string& /*key*/) {}

  // The way into a match. PlayButtonAttempt doesn't mean that a match was found.
  virtual void PlayButtonAttempt(MatchType) {}
  virtual void FindingMatch() {}
  virtual void FindingMatchFailed(const std::string& /*errorCode*/) {}
  virtual void ConnectingRoom(const std::string& /*address*/) {}
  virtual void ReconnectingRoom(const std::string& /*host*/, int32_t /*port*/) {}
  virtual void ConnectedInRoom() {}
  virtual void DisconnectedRoom(MatchState) {}
  virtual void NetworkClientError(const std::string& /*message*/, const std::string& /*screen*/) {}

  // The match
  virtual void PlayButton(MatchType, const std::string& /*matchId*/) {}
  virtual void MatchStart(const MatchStartEvent&) {}
  // The player has chosen a landing place. Both positions are on the ground plane.
  virtual void LandingMiniGameAction(const std::string& /*matchId*/, Vec2 /*positionBefore*/,
                                     Vec2 /*positionAfter*/) {}
  virtual void CollectWeapon(const CollectWeaponEvent&) {}
  virtual void KillAction(const EliminationEvent&) {}
  virtual void DeathAction(const EliminationEvent&) {}
  virtual void PlayerEndMatch(const PlayerEndMatchEvent&) {}
  virtual void MatchRewards(const MatchRewardsEvent&) {}
  virtual void LeagueChange(int32_t /*leagueBefore*/, int32_t /*trophiesDelta*/) {}
  virtual void NetworkMatchStatus(const NetworkMatchStatusEvent&) {}
  virtual void ExitSpectate(const std::string& /*matchId*/, float /*seconds*/, int32_t /*playersAlive*/) {}
};

}  // namespace Skelder
