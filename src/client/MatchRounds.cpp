#include "client/MatchRounds.h"

#include "client/Client.h"
#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "metagame/ItemEffects.h"
#include "metagame/MetagameDataCollection.h"
#include "presentation/camera/GameplayCameraController.h"
#include "presentation/players/Portraits.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {

constexpr const char* Loading = "match";

void AskToLeave(Client& client) {
  auto popup = BasicViewControllerFactory(client.Templates()).CreateGenericPopupViewController();
  auto close = [popup] {
    popup->DismissViewController();
    popup->Destroy();
  };
  popup->SetupTwoButtons("Exit", "Exit Skelder?", "Are you sure you want to exit Skelder?", "Cancel", "Ok",
                         GlobalButtonType::Cancel, GlobalButtonType::Accept, close,
                         [&client] { client.Quit(); }, {});
  client.Wireframe().TopViewController()->PresentViewController(popup);
}

// For the screen of a match: the picture of an item, in the colour of its rarity
auto LookOfItems(World& world, const GameSkillsConfig& skills, const MetagameItemConfig& items) {
  auto bundle = AssetBundleLibrary::GetInstance(world).BundleConfig();
  const auto shown = std::make_shared<MetagameDataCollection>(*bundle);
  return [shown, &skills, &items](const std::string& key) {
    return EquippedItemLook{
        .Picture = shown->MetagameItems ? shown->MetagameItems->GetItemSprite(key) : "",
        .Frame = skills.GetRarityColor(
            EnumByName<SkillRarity>(NameOf(items.GetRarity(key))).value_or(SkillRarity::None))};
  };
}

std::shared_ptr<GameConfig> ReadConfig(World& world) {
  auto config = std::make_shared<GameConfig>(*AssetBundleLibrary::GetInstance(world).BundleGameplay());
  config->CharactersConfig.CheatsEnabled = true;  // also those that can't be chosen yet
  return config;
}

}  // namespace

MatchRounds::MatchRounds(Client& client, Setup setup)
    : _client(client),
      _setup(std::move(setup)),
      _matchmaking(_setup.Clients ? _setup.Clients->GetMatchmakingClient() : nullptr),
      _toRejoin(_setup.Clients ? _setup.Clients->MatchToRejoin : MatchInfo()),
      _config(ReadConfig(client.GetWorld())),
      _factory(client.GetWorld(), _config, this) {
  if (_setup.Clients)
    _factory.Items = [config = _setup.Clients->Config](const std::string& key) {
      return EffectsOf(config->ItemConfig, key);
    };
  Portraits::Take(client.GetWorld(), _config->CharactersConfig);
  SoundsManager::PlayMusic(client.GetWorld(), SoundType::MusicMetagameStart, SoundType::MusicMetagameStop);
  _play = client.GetWorld().StartRoutine(Play());
}

MatchRounds::~MatchRounds() {
  _play.Stop();
  if (_screen) _screen->LeaveMatch();
}

Routine MatchRounds::FindMatch() {
  const MatchInfo match = std::exchange(_toRejoin, {});
  if (!match.MatchId.empty()) {
    _found = _matchmaking->GetNetworkClient(match);
  } else {
    const Answer<bool> isFound;
    _matchmaking->FindMatch(
        _setup.Search,
        [this, isFound](const protos::FindMatchAnswer&, MatchmakingClient::NetworkClient client) {
          _found = std::move(client);
          isFound.Set(true);
        },
        [this, isFound](const std::string& code) {
          _error = "no match was found: " + code;
          isFound.Set(false);
        });
    co_await isFound;
  }
  if (_found) _found->OnErrorHandler.ConnectForever([this](const std::string& text) { _error = text; });
}

std::unique_ptr<ClientMatch> MatchRounds::CreateMatch() {
  if (_found)
    return _factory.CreateMultiplayerMatch(_setup.Search == GameModeString(GameMode::Duo)
                                               ? MatchType::MultiplayerTeam
                                               : MatchType::MultiplayerSolo,
                                           std::exchange(_found, nullptr));
  if (_setup.Server.empty()) return _factory.CreateLocalMatch({.Player = _setup.Player});
  const auto server = HostAndPort::Parse(_setup.Server);
  const std::string key = _client.Content().Need("match-server.pub");
  auto client = std::make_shared<GameNetworkClientRemote>(
      _client.GetWorld(), server.Host, static_cast<uint16_t>(server.Port), "match",
      PlayerCredentials{_setup.AccessToken, _setup.Player.Id}, TokenSeal::ReadKey(key));
  client->OnErrorHandler.ConnectForever([this](const std::string& text) { _error = text; });
  LogInfo("The player " + _setup.Player.Id + " joins the match at " + _setup.Server);
  return _factory.CreateMultiplayerMatch(MatchType::MultiplayerSolo, std::move(client));
}

Routine MatchRounds::ChooseCharacter() {
  const std::string& character = _setup.Player.Character;
  const auto& inventory = *_setup.Clients->Caches.InventoryCache;
  if (character == inventory.SelectedCharId) co_return;
  if (!inventory.Find(character)) _setup.Clients->GetInventoryClient().UnlockAllCharacters();
  const Answer<bool> isChosen;
  _setup.Clients->GetPlayerClient().ChangePlayerChar(
      character, [isChosen] { isChosen.Set(true); },
      [isChosen](const std::string& code) {
        LogWarning("The backend refuses the character: " + code);
        isChosen.Set(false);
      });
  co_await isChosen;
}

Routine MatchRounds::Play() {
  constexpr double untilNextTry = 2;
  const bool isOnServer = !_setup.Server.empty() || !_setup.Search.empty();
  if (isOnServer && _setup.Clients) co_await ChooseCharacter();
  for (;;) {
    co_await PlayMatch();
    if (_screen) _screen->LeaveMatch();
    _screen.reset();
    _match.reset();
    _client.Wireframe().PresentLoadingView(Loading);
    if (!_error.empty()) {
      LogWarning("The match has ended: " + _error);
      co_await Seconds(untilNextTry);
    }
  }
}

Routine MatchRounds::PlayMatch() {
  SceneWireframe& screens = _client.Wireframe();
  _error.clear();
  if (_setup.Server.empty() && !_setup.Search.empty()) {
    co_await FindMatch();
    if (!_found) co_return;
  }
  _match = CreateMatch();
  screens.AddLoadProgress(std::make_shared<AsyncOperationProgress>("scene", _match->Loading()));
  while (!_match->MainPlayer.IsStarted && _error.empty()) {
    co_await NextFrame();
    if (!_match->Error().empty()) throw ContentError(_match->Error());
  }
  if (!_error.empty()) co_return;

  _screen = std::make_shared<GameplayViewController>(_client.Templates(), screens, *_match);
  _screen->OnLeave.ConnectForever([&client = _client] { AskToLeave(client); });
  if (_setup.Clients)
    _screen->GetView().LookOfItem =
        LookOfItems(_client.GetWorld(), _config->SkillsConfig, _setup.Clients->Config->ItemConfig);
  screens.PresentViewController(_screen);
  screens.DismissLoading("starting");
  screens.DismissLoading(Loading);
  SoundsManager::PlayMusic(_client.GetWorld(), SoundType::MusicGameplayStart, SoundType::MusicGameplayStop);
  screens.ShowMessage(Localized(_client.GetWorld(), "steering_hint"));

  // Who has fallen against bots plays on in the next match.
  constexpr double toSeeTheFall = 5;
  const bool isLocal = _setup.Server.empty() && _setup.Search.empty();
  // A server's match is over when its referee has gone.
  while (_error.empty() && !_match->IsOver() && _match->Referee()) {
    co_await NextFrame();
    if (isLocal && _match->Spawner.Spectator.Behaviour()) {
      co_await Seconds(toSeeTheFall);
      co_return;
    }
  }
}

void ShowMatch(Client& client, ClientMatch& match, int32_t ownLevel) {
  match.Spawner.Presentation = [screen = MatchOnScreen{match.MainPlayer, ownLevel}](const std::string& name,
                                                                                    SceneObject& object) {
    ShowObject(name, object, screen);
  };
  client.Templates().Create("GameplayCamera").Get<GameplayCameraController>()->Setup(match.MainPlayer);
}

void MatchRounds::Show(ClientMatch& match) {
  ShowMatch(_client, match, _setup.Player.CharacterLevel + 1);
}

}  // namespace Skelder
