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

// The names of all screens that other folders open, with the arguments that the caller must pass.
namespace Skelder {

class ClientMatch;
class RectTransform;
class RenderTexture;
struct MatchEndedStruct;
struct MatchFinishedStruct;
enum class GameMode : int32_t;
enum class MatchType : uint8_t;

// The menus to which the navigation bar and the status bar lead
inline constexpr ScreenName<SceneViewController> MainMenu{"MainMenuViewController"},
    SelectionMenu{"SelectionMenuViewController"}, Friends{"FriendsViewController"},
    Shop{"ShopViewController"}, Leagues{"LeagueViewController"}, TrophyRoad{"TrophyRoadViewController"};

// Joining a match. This one searches for a match in the mode that the player has selected.
inline constexpr ScreenName<SceneViewController> Matchmaking{"MatchmakingViewController"};
// Joins the match that the backend has found for the player's team.
inline constexpr ScreenName<SceneViewController, protos::FindMatchAnswer> TeamMatch{"TeamMatch"};
// Joins a match that is still running, or any other with a known address.
inline constexpr ScreenName<SceneViewController, MatchInfo> RejoinMatch{"RejoinMatch"};
// The match. It ends with this screen. `Matches` starts matches.
inline constexpr ScreenName<SceneViewController, std::shared_ptr<ClientMatch>> Gameplay{
    "GameplayViewController"};
// The result of the local player. The caches already contain it.
inline constexpr ScreenName<SceneViewController, MatchType, MatchEndedStruct> GameplayResults{
    "GameplayResultsViewController"};

// The winner, above the screen of a finished match. After the first match ever, asks the player for a name
// instead.
class IGameplayWinnerViewController : public virtual IViewController {
public:
  virtual void Setup(MatchType matchType, const MatchFinishedStruct& winner,
                     std::shared_ptr<RenderTexture> winnerTexture, std::function<void()> continueClick) = 0;
  virtual const std::string& TutorialInputName() const = 0;
  virtual void EnableContinueButton(bool enable) = 0;
};
inline constexpr ScreenName<IGameplayWinnerViewController> GameplayWinner{"GameplayWinnerViewController"};

// For new players: the choice of a character, and the lesson
inline constexpr ScreenName<SceneViewController> OnboardingSelectCharacter{
    "OnboardingSelectCharacterViewController"},
    Onboarding{"Onboarding"};

// Screens above a menu
inline constexpr ScreenName<SceneViewController> Options{"OptionsViewController"},
    NameRequest{"NameRequestViewController"};
inline constexpr ScreenName<SceneViewController, std::function<void(GameMode)>> SelectGameMode{
    "SelectGameModeViewController"};
// The ranking for a character. An empty id shows the ranking of all players.
inline constexpr ScreenName<SceneViewController, std::string> Ranking{"RankingViewController"};

// Friends and teams
struct FriendRequest {
  std::string SenderName, SenderId;
  std::function<void()> Then;
};
inline constexpr ScreenName<SceneViewController, FriendRequest> FriendInvitePopup{
    "FriendInvitePopupController"};
// Shows the invitation that the TeamController has. The function is called when the player accepts it.
inline constexpr ScreenName<ViewController, std::function<void()>> TeamInvite{"TeamInviteViewController"};

// Chests and rewards
struct ChestToOpen {
  MetagameChest Chest;
  std::function<void()> Then;  // called after a shop chest; after a match chest, the main menu opens
  bool IsShopChest = false;
};
inline constexpr ScreenName<SceneViewController, ChestToOpen> OpenChest{"OpenChestViewController"};

// Shows what the player can do with the chest in a slot
class IChestPopupViewController : public virtual IViewController {
public:
  // A tap on this element closes the popup as well.
  virtual void SetRelayTarget(RectTransform& target) = 0;
  virtual void SetupTutorial() = 0;
};
inline constexpr ScreenName<IChestPopupViewController, int32_t /*slot*/> ChestPopup{
    "ChestPopupViewController"};

inline constexpr ScreenName<SceneViewController, EarnedRewards> ShowRewards{"RewardViewController"};

// Helps a player who has too little gold or too few gems. Offers an exchange, or gems for money.
struct MissingCurrency {
  std::string Location;  // where this was opened, for analytics
  int32_t PriceGems = 0, PriceGold = 0;
  std::function<void()> Success;    // called when the player has enough
  std::function<void()> Rejected;   // called when the backend has refused the exchange
  bool WaitForConfirmation = true;  // calls Success only after the backend's answer, and not at once
};
inline constexpr ScreenName<ViewController, MissingCurrency> OfferPopup{"OfferPopupViewController"};

}  // namespace Skelder
