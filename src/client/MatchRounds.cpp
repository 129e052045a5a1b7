/*
 * Keeps the player going from match to match. PlayNext stops the running routine and starts Play,
 * which chooses a character if needed, finds a match, enters it and opens the gameplay screen.
 * Menus that would open afterwards are replaced by GoesOn screens, which call PlayNext again.
 * Network callbacks report failure through _error, and Play tries again as long as it is set. The
 * entered match belongs to _entered until the screen takes it over; _match merely observes it.
 */
#include "client/MatchRounds.h"

#include "client/Client.h"
#include "core/GameConfig.h"
#include "engine/HostAndPort.h"
#include "hud/GameplayViewController.h"
#include "metagame/ItemEffects.h"
#include "net/MockClusterServer.h"
#include "presentation/camera/GameplayCameraController.h"
#include "presentation/players/Portraits.h"
#include "presentation/sound/SoundsManager.h"
#include "protocol/find_match_answer.pb.h"
#include "screens/Menus.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {

// Stands in for a screen to come, and does something at once.
class GoesOn final : public SceneViewController {
public:
  explicit GoesOn(std::function<void()> then) : _then(std::move(then)) {}
  // Being presented is the whole life of this screen: the action runs at once, and there is no
  // view to dismiss or destroy.
  void PresentImplementation() override { _then(); }
  void DismissImplementation() override {}
  void OnBackPressedImplementation() override {}
  void Dismiss() override {}
  void Destroy() override {}
  Skelder::View* View() const override { return nullptr; }

protected:
  void Present() override {}

private:
  const std::function<void()> _then;
};

}  // namespace

MatchRounds::MatchRounds(Client& client, ViewControllerFactory& screens, Setup setup)
    : _client(client),
      _screens(screens),
      _setup(std::move(setup)),
      _matchmaking(screens.Shared.Clients.GetMatchmakingClient()),
      _factory(client.GetWorld(), screens.Shared.GameConfig, this) {
  _factory.Items = [config = screens.Shared.Clients.Config](const std::string& key) {
    return EffectsOf(config->ItemConfig, key);
  };
  const auto next = [this] { return std::make_shared<GoesOn>([this] { PlayNext(); }); };
  // Each of these menus would normally follow a match, so opening one starts the next round.
  for (const auto& screen : {MainMenu, SelectionMenu, Matchmaking}) screens.Add(screen, next);
  screens.Add(TeamMatch, [this](const protos::FindMatchAnswer& match) {
    // The answer is copied, because the action runs later, when the reference may no longer be
    // valid.
    return std::make_shared<GoesOn>([this, match] { PlayNext({match.matchid(), match.address()}); });
  });
  Portraits::Take(client.GetWorld(), screens.Shared.GameConfig->CharactersConfig);
  SoundsManager::PlayMusic(client.GetWorld(), SoundType::MusicMetagameStart, SoundType::MusicMetagameStop);
  // An empty MatchId here means that there is nothing to rejoin, and the usual way is taken.
  PlayNext(screens.Shared.Clients.MatchToRejoin);
}

MatchRounds::~MatchRounds() {
  // Play works on the members of this object, so it has to end before they go.
  _play.Stop();
}

void MatchRounds::PlayNext(MatchInfo known) {
  _play.Stop();
  // FindMatch reads _known, so it is stored before the new routine starts, and after the old one
  // has stopped.
  _known = std::move(known);
  _client.Wireframe().PresentLoadingView("gameplay");
  _play = _client.GetWorld().StartRoutine(Play());
}

Routine MatchRounds::ChooseCharacter() {
  const MetagameClientFactory& clients = _screens.Shared.Clients;
  const std::string& character = _setup.Character;
  // Nothing to ask for if no character is set or the backend already has it selected.
  if (character.empty() || character == clients.Caches.InventoryCache->SelectedCharId) co_return;
  if (!clients.Caches.InventoryCache->Find(character)) clients.GetInventoryClient().UnlockAllCharacters();
  const Answer<bool> isChosen;
  clients.GetPlayerClient().ChangePlayerChar(
      character, [isChosen] { isChosen.Set(true); },
      [isChosen](const std::string& code) {
        LogWarning("The backend refuses the character: " + code);
        isChosen.Set(false);
      });
  // Either callback sets the answer, so a refusal ends the wait as well. It leaves a warning, and
  // the player goes on with the character that the backend has.
  co_await isChosen;
}

Routine MatchRounds::Play() {
  // A server that the player has just left needs some seconds to end its match.
  constexpr double untilNextTry = 2;
  // A match in this process gets its character from DescribePlayer and needs no word from the
  // backend.
  if (!_setup.Server.empty() || !_setup.Search.empty()) co_await ChooseCharacter();
  for (;;) {
    _error.clear();
    // A given server takes precedence over a search: with both set, no search is made, and Search
    // merely decides the match type in CreateMatch.
    if (_setup.Server.empty() && !_setup.Search.empty()) co_await FindMatch();
    if (_error.empty()) co_await EnterMatch();
    // The connection is needed only during an attempt, so it is replaced by an empty one after
    // success and failure alike.
    _errors = {};
    if (_error.empty()) break;
    // Gives up the failed match before the pause, so that it isn't held while the next one is
    // made.
    _entered.reset();
    LogWarning("There is no match to play yet: " + _error);
    co_await Seconds(untilNextTry);
  }
  // Hands the match over to the screen. With _entered empty, the weak _match expires as soon as
  // the last owner lets go, and Current returns null.
  _screens.Open(Gameplay, std::exchange(_entered, nullptr));
  _client.Wireframe().ShowMessage(Localized(_client.GetWorld(), "steering_hint"));
}

Routine MatchRounds::FindMatch() {
  // Taking the value out makes it count once. If rejoining fails, the next attempt finds _known
  // empty and searches for a new match.
  const MatchInfo known = std::exchange(_known, {});
  if (!known.MatchId.empty()) {
    _found = _matchmaking->GetNetworkClient(known);
    co_return;
  }
  const Answer<bool> isFound;
  _matchmaking->FindMatch(
      _setup.Search,
      [this, isFound](const protos::FindMatchAnswer&, MatchmakingClient::NetworkClient client) {
        _found = std::move(client);
        isFound.Set(true);
      },
      [this, isFound](const std::string& code) {
        // A non-empty _error makes Play skip EnterMatch and wait for its next try.
        _error = "the search has ended with " + code;
        isFound.Set(false);
      });
  co_await isFound;
}

Routine MatchRounds::EnterMatch() {
  // The strong pointer keeps the match while it loads; the weak one serves Current.
  _match = _entered = CreateMatch();
  _client.Wireframe().AddLoadProgress(std::make_shared<AsyncOperationProgress>("scene", _entered->Loading()));
  // Waits for the main player or for a network error, whichever comes first. A network error
  // returns to Play for another try, while an error of the match itself is thrown, since its
  // content would fail again.
  while (!_entered->MainPlayer.IsStarted && _error.empty()) {
    co_await NextFrame();
    if (!_entered->Error().empty()) throw ContentError(_entered->Error());
  }
}

std::shared_ptr<ClientMatch> MatchRounds::CreateMatch() {
  if (_setup.Server.empty() && _setup.Search.empty())
    return _factory.CreateLocalMatch({.Player = DescribePlayer()});
  // The client from FindMatch is used up here. It is null when a server was given, and then one is
  // made for that address with the credentials of the account.
  auto client = std::exchange(_found, nullptr);
  if (!client) {
    const auto server = HostAndPort::Parse(_setup.Server);
    const std::string key = _client.Content().Need("match-server.pub");
    const Player& account = *_screens.Shared.Clients.Caches.PlayerCache->Player;
    client = std::make_shared<GameNetworkClientRemote>(
        _client.GetWorld(), server.Host, static_cast<uint16_t>(server.Port), "match",
        PlayerCredentials{account.AccessToken(), account.PublicId()}, TokenSeal::ReadKey(key));
    LogInfo("The player " + account.PublicId() + " joins the match at " + _setup.Server);
  }
  // Connected before the client is moved into the match, so errors raised while the match is being
  // created are noticed too.
  _errors = client->OnErrorHandler.Connect([this](const std::string& text) { _error = text; });
  // Every search other than Duo makes a solo match, and so does a server given without a search.
  return _factory.CreateMultiplayerMatch(_setup.Search == GameModeString(GameMode::Duo)
                                             ? MatchType::MultiplayerTeam
                                             : MatchType::MultiplayerSolo,
                                         std::move(client));
}

LocalPlayer MatchRounds::DescribePlayer() const {
  const MetagameCacheCollection& caches = _screens.Shared.Clients.Caches;
  const MetagamePlayerCache& profile = *caches.PlayerCache;
  const MetagameInventoryCache& inventory = *caches.InventoryCache;
  LocalPlayer player{.Name = profile.Name,
                     .Id = profile.PublicId(),
                     .Trophies = profile.Trophies,
                     .Character = _setup.Character.empty() ? inventory.SelectedCharId : _setup.Character};
  // For a character that isn't owned, the level keeps the default of LocalPlayer.
  if (const MetagameCharacter* owned = inventory.Find(player.Character)) player.CharacterLevel = owned->Level;
  // Keys in the loadout that the item cache doesn't know are left out.
  for (const std::string& key : caches.LoadoutCache->GetLoadoutByChar(player.Character).ItemKeys)
    if (caches.ItemCache->HasItem(key)) player.Items.push_back({key, caches.ItemCache->GetItem(key).Level});
  return player;
}

void ShowMatch(Client& client, ClientMatch& match, int32_t ownLevel) {
  match.Spawner.Presentation = [screen = MatchOnScreen{match.MainPlayer, ownLevel}](const std::string& name,
                                                                                    SceneObject& object) {
    ShowObject(name, object, screen);
  };
  client.Templates().Create("GameplayCamera").Get<GameplayCameraController>()->Setup(match.MainPlayer);
}

void MatchRounds::Show(ClientMatch& match) {
  // The display counts one higher than the stored level: a stored 4 is passed on as 5.
  ShowMatch(_client, match, DescribePlayer().CharacterLevel + 1);
}

}  // namespace Skelder
