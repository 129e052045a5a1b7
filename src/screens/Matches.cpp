#include "screens/Matches.h"

#include "core/DebugOptions.h"
#include "core/GameConfig.h"
#include "core/PlayerPreferences.h"
#include "engine/CodeNeeds.h"
#include "metagame/ItemEffects.h"
#include "presentation/MatchPresentation.h"
#include "presentation/camera/GameplayCameraController.h"

namespace Skelder {

namespace {
constexpr const char* LoadingRequest = "gameplay";  // the match's screen closes this request
}

void ShowMatch(TemplateLibrary& templates, ClientMatch& match, int32_t ownLevel) {
  match.Spawner.Presentation = [screen = MatchOnScreen{match.MainPlayer, ownLevel}](const std::string& name,
                                                                                    SceneObject& object) {
    ShowObject(name, object, screen);
  };
  CreateObject<"GameplayCamera", GameplayCameraController>(templates).Setup(match.MainPlayer);
}

Matches::Matches(SceneWireframe& wireframe, TemplateLibrary& templates, const MetagameClientFactory& clients,
                 std::shared_ptr<GameConfig> config, IAnalytics* analytics)
    : _world(templates.GetWorld()),
      _wireframe(wireframe),
      _templates(templates),
      _clients(clients),
      _factory(_world, config, this) {
  _factory.Items = [items = clients.Config](const std::string& key) {
    return EffectsOf(items->ItemConfig, key);
  };
  _factory.Analytics = analytics;
}

Matches::~Matches() {
  _wait.Stop();
}

void Matches::CancelLocal() {
  _wait.Stop();
  if (std::exchange(_loading, nullptr)) _wireframe.DismissLoading(LoadingRequest);
}

Matches::MatchOwner Matches::Enter(MatchType type, std::shared_ptr<GameNetworkClientRemote> client) {
  CancelLocal();
  _ownLevel = DescribePlayer({}).CharacterLevel + 1;
  MatchOwner match = _factory.CreateMultiplayerMatch(type, std::move(client));
  _current = match;
  return match;
}

void Matches::BeginLocal(const LocalMatch& match, std::function<void(MatchOwner)> show) {
  CancelLocal();
  _wireframe.PresentLoadingView(LoadingRequest);
  LocalPlayer player = DescribePlayer(match);
  if (const int32_t level = DebugOptions::Of(_world).CharLevel; level >= 0) player.CharacterLevel = level;
  _ownLevel = player.CharacterLevel + 1;
  const bool isFirst = _clients.Caches.PlayerCache->TutorialStep == MetagameTutorialStepType::MatchBot1;
  _loading = _factory.CreateLocalMatch({.Type = match.Type,
                                        .Player = player,
                                        .SimulateBots = match.SimulateBots,
                                        .IsFirstTutorialMatch = isFirst});
  _current = _loading;
  _wireframe.AddLoadProgress(std::make_shared<AsyncOperationProgress>("scene", _loading->Loading()));
  _wait = _world.StartRoutine(WaitForLocal(match.ArenaLoaded, std::move(show)));
}

Routine Matches::WaitForLocal(std::function<void()> arenaLoaded, std::function<void(MatchOwner)> show) {
  do co_await NextFrame();
  while (!_loading->Loading()->Done);
  if (!_loading->Error().empty()) throw ContentError(_loading->Error());
  if (arenaLoaded) arenaLoaded();
  while (!_loading->MainPlayer.IsStarted) co_await NextFrame();
  show(std::exchange(_loading, nullptr));
}

LocalPlayer Matches::DescribePlayer(const LocalMatch& match) const {
  const MetagameCacheCollection& caches = _clients.Caches;
  const MetagamePlayerCache& profile = *caches.PlayerCache;
  const MetagameInventoryCache& inventory = *caches.InventoryCache;
  LocalPlayer player{.Name = profile.Name,
                     .Id = profile.PublicId(),
                     .Trophies = profile.Trophies,
                     .Character = match.Character.empty() ? inventory.SelectedCharId : match.Character};
  if (player.Character.empty()) player.Character = _world.Service<PlayerPreferences>().MockSelectedCharId;
  if (const MetagameCharacter* owned = inventory.Find(player.Character)) player.CharacterLevel = owned->Level;
  if (match.Level) player.CharacterLevel = *match.Level;
  for (const std::string& key : caches.LoadoutCache->GetLoadoutByChar(player.Character).ItemKeys)
    if (caches.ItemCache->HasItem(key)) player.Items.push_back({key, caches.ItemCache->GetItem(key).Level});
  return player;
}

void Matches::Show(ClientMatch& match) {
  ShowMatch(_templates, match, _ownLevel);
}

}  // namespace Skelder
