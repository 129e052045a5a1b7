/*
 * Plays a walk through one arena from loading to exit. The constructor starts the Begin routine,
 * which makes the match, loads the scene, waits for the main player, gives it controls and adds
 * one stroller for each other character. Only then does the loading screen give way to
 * StrollViewController, whose one button leads to a question about quitting. The destructor takes
 * these steps back, even if loading is still under way.
 */
#include "client/Stroll.h"

#include "characters/HealthController.h"
#include "client/Client.h"
#include "client/HandWeapons.h"
#include "client/LocalMatch.h"
#include "client/PlayerLook.h"
#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "presentation/camera/GameplayCameraController.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {

// The screen over the arena: a way out.
class StrollViewController final : public SceneViewControllerImplementation<CanvasView> {
public:
  explicit StrollViewController(Client& client)
      : ViewControllerOf({&client.Templates(), "ui/StrollView"}), _client(client) {
    _view->GetObject().Find("Close")->Get<Button>()->OnClick.ConnectForever([this] { OnBackPressed(); });
  }

protected:
  void Present() override {}
  void Dismiss() override {}
  void OnBackPressed() override {
    auto popup = BasicViewControllerFactory(_client.Templates()).CreateGenericPopupViewController();
    // Holds the popup itself, so it can still be dismissed and destroyed when the button is
    // pressed later.
    auto close = [popup] {
      popup->DismissViewController();
      popup->Destroy();
    };
    popup->SetupTwoButtons("Exit", "Exit Skelder?", "Are you sure you want to exit Skelder?", "Cancel", "Ok",
                           GlobalButtonType::Cancel, GlobalButtonType::Accept, close,
                           [&client = _client] { client.Quit(); }, {});
    PresentViewController(popup);
  }

private:
  Client& _client;
};

// The loading is taken by value, so the routine keeps it alive after the Stroll is gone. The world
// is a reference and must last until the routine ends.
Routine UnloadWhenLoaded(World& world, std::shared_ptr<const TemplateLibrary::SceneLoading> loading) {
  while (!loading->Done) co_await NextFrame();
  // Loaded is empty if the scene failed to load, and then there is nothing to unload.
  if (loading->Loaded) world.Unload(*loading->Loaded);
}
}  // namespace

Stroll::Stroll(Client& client, LocalPlayer player) : _client(client), _player(std::move(player)) {
  SoundsManager::PlayMusic(client.GetWorld(), SoundType::MusicMetagameStart, SoundType::MusicMetagameStop);
  _begin = client.GetWorld().StartRoutine(Begin());
}
Stroll::~Stroll() {
  // Begin uses _match and _arena, so it stops first. The match goes next, before the scene whose
  // objects have joined it.
  _begin.Stop();
  _match.reset();
  // A scene can't be unloaded before it is loaded, and a destructor can't wait for that, so a
  // routine of its own does.
  _client.GetWorld().StartRoutine(UnloadWhenLoaded(_client.GetWorld(), _arena));
}

Routine Stroll::Begin() {
  World& world = _client.GetWorld();
  auto config = std::make_shared<GameConfig>(*AssetBundleLibrary::GetInstance(world).BundleGameplay());
  config->SetDefaultRuleset();
  config->CharactersConfig.CheatsEnabled = true;  // also those that can't be chosen yet
  _match = std::make_unique<LocalMatch>(world, config, _player);

  _arena = _client.Templates().LoadScene("Arena3Scene");
  _client.Wireframe().AddLoadProgress(std::make_shared<AsyncOperationProgress>("scene", _arena));
  while (!_arena->Done) co_await NextFrame();
  // Done is also set after a failure, so the error has to be checked before Loaded is used.
  if (!_arena->Error.empty()) throw ContentError(_arena->Error);
  world.SetActiveScene(*_arena->Loaded);
  _match->Begin();
  while (!_match->MainPlayer.IsStarted) co_await NextFrame();
  _client.Templates().Create("GameplayCamera").Get<GameplayCameraController>()->Setup(_match->MainPlayer);
  // The main player's behaviour exists only once IsStarted holds, hence the wait above.
  SceneObject& player = _match->MainPlayer.Behaviour()->GetObject();
  SteerByHand(player);
  AimByHand(player, _match->MainPlayer.InputHolder);
  // The walk has no ending for a dead player.
  player.Get<HealthController>()->CantDie = true;
  _match->LayOutSkills(_player.Character, player.Position());
  for (const CharacterObject* animal : config->CharactersConfig.CharacterObjects()) {
    // The player already walks as this one.
    if (animal->Key == _player.Character) continue;
    _match->AddStroller(animal->Key, player.Position());
    // One stroller per frame spreads the work of creating them, so the loading screen isn't held
    // up by one long frame.
    co_await NextFrame();
  }

  _client.Wireframe().PresentViewController(std::make_shared<StrollViewController>(_client));
  _client.Wireframe().DismissLoading("starting");
  SoundsManager::PlayMusic(world, SoundType::MusicGameplayStart, SoundType::MusicGameplayStop);
  _client.Wireframe().ShowMessage(Localized(world, "stroll_hint"));
}

}  // namespace Skelder
