#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "metagame/GiveRewards.h"
#include "screens/ViewControllerFactory.h"

namespace protos {
class FindMatchAnswer;
}

// The names of all screens that are opened from outside their own folder, with what the caller hands over.
namespace Skelder {

class ClientMatch;
class RectTransform;
class RenderTexture;
struct MatchEndedStruct;
struct MatchFinishedStruct;
enum class GameMode : int32_t;
enum class MatchType : uint8_t;

// The menus that the navigation and status bars lead to
inline constexpr ScreenName<SceneViewController> MainMenu{"MainMenuViewController"},
    SelectionMenu{"SelectionMenuViewController"}, Friends{"FriendsViewController"},
    Shop{"ShopViewController"}, Leagues{"LeagueViewController"}, TrophyRoad{"TrophyRoadViewController"};

// The road into a match
// Looks for a match of the mode that the player prefers.
inline constexpr ScreenName<SceneViewController> Matchmaking{"MatchmakingViewController"};
// Enters the match that the backend has found for the player's team.
inline constexpr ScreenName<SceneViewController, protos::FindMatchAnswer> TeamMatch{"TeamMatch"};
// Enters a match that is still running for the player, or any other whose address is known.
inline constexpr ScreenName<SceneViewController, MatchInfo> RejoinMatch{"RejoinMatch"};
// The match itself, which ends with its screen. `Matches` begins matches.
inline constexpr ScreenName<SceneViewController, std::shared_ptr<ClientMatch>> Gameplay{
    "GameplayViewController"};
// The player's own result, which the caches hold already.
inline constexpr ScreenName<SceneViewController, MatchType, MatchEndedStruct> GameplayResults{
    "GameplayResultsViewController"};

// The winner, over the screen of a match that is decided. Of the first match ever, it asks the player for a
// name instead.
class IGameplayWinnerViewController : public virtual IViewController {
public:
  virtual void Setup(MatchType matchType, const MatchFinishedStruct& winner,
                     std::shared_ptr<RenderTexture> winnerTexture, std::function<void()> continueClick) = 0;
  virtual const std::string& TutorialInputName() const = 0;
  virtual void EnableContinueButton(bool enable) = 0;
};
inline constexpr ScreenName<IGameplayWinnerViewController> GameplayWinner{"GameplayWinnerViewController"};

// The first run: a new player's choice of a character, and the lesson that follows
inline constexpr ScreenName<SceneViewController> OnboardingSelectCharacter{
    "OnboardingSelectCharacterViewController"},
    Onboarding{"Onboarding"};

// Screens over a menu
inline constexpr ScreenName<SceneViewController> Options{"OptionsViewController"},
    NameRequest{"NameRequestViewController"};
inline constexpr ScreenName<SceneViewController, std::function<void(GameMode)>> SelectGameMode{
    "SelectGameModeViewController"};
// The ranking of one character, or of all players for an empty id.
inline constexpr ScreenName<SceneViewController, std::string> Ranking{"RankingViewController"};

// Friends and teams
struct FriendRequest {
  std::string SenderName, SenderId;
  std::function<void()> Then;
};
inline constexpr ScreenName<SceneViewController, FriendRequest> FriendInvitePopup{
    "FriendInvitePopupController"};
// The invitation that the TeamController holds, and what follows when the player accepts it.
inline constexpr ScreenName<ViewController, std::function<void()>> TeamInvite{"TeamInviteViewController"};

// Chests and rewards
struct ChestToOpen {
  MetagameChest Chest;
  std::function<void()> Then;  // after a shop chest; a match chest leads to the main menu
  bool IsShopChest = false;
};
inline constexpr ScreenName<SceneViewController, ChestToOpen> OpenChest{"OpenChestViewController"};

// What can be done with the chest in a slot
class IChestPopupViewController : public virtual IViewController {
public:
  // A tap there closes the popup, too.
  virtual void SetRelayTarget(RectTransform& target) = 0;
  virtual void SetupTutorial() = 0;
};
inline constexpr ScreenName<IChestPopupViewController, int32_t /*slot*/> ChestPopup{
    "ChestPopupViewController"};

inline constexpr ScreenName<SceneViewController, EarnedRewards> ShowRewards{"RewardViewController"};

// For a player who is short of gold or gems: an exchange, or packs of gems.
struct MissingCurrency {
  std::string Location;  // who asks, for the game's events
  int32_t PriceGems = 0, PriceGold = 0;
  std::function<void()> Success;    // nothing is missing any more
  std::function<void()> Rejected;   // the backend has refused the exchange
  bool WaitForConfirmation = true;  // before Success; otherwise it comes at once
};
inline constexpr ScreenName<ViewController, MissingCurrency> OfferPopup{"OfferPopupViewController"};

}  // namespace Skelder
