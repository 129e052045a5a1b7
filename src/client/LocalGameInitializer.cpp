/*
 * Supplies what a start without an account needs in place of the networked parts: a client and a
 * loader that work locally, and answers to two debug buttons. The base class drives these
 * overrides.
 */
#include "client/LocalGameInitializer.h"

#include "core/DebugOptions.h"
#include "metagame/LocalMetagameClient.h"

namespace Skelder {

std::unique_ptr<IMetagameClient> LocalGameInitializer::MakeClient() {
  return std::make_unique<LocalMetagameClient>(_game, _account, _game.Service<DeviceInfoRetriever>());
}

std::unique_ptr<MetagameLoaderClient> LocalGameInitializer::MakeLoader() {
  // The login client is built on *_client, so _client has to be set before this runs.
  return std::make_unique<MetagameLoaderClient>(
      _game, _account, _game.Service<PlayerPreferences>(),
      std::make_unique<MetagameLoginClient>(*_client, _account, _game.Service<DeviceInfoRetriever>()),
      nullptr, std::make_unique<LocalMetagameConfigClient>(), _setup.Analytics);
}

void LocalGameInitializer::AnswerAccountButtons() {
  DebugOptions& debug = DebugOptions::Of(_game);
  // Runs when a call succeeds, so the game starts anew with the changed progress; a failure is
  // only logged.
  const auto restart = [this] { _setup.App.RestartGame(); };
  Answer(debug.CompleteTutorialCallback, [this, restart] {
    _clients->GetPlayerClient().CompleteTutorial(
        restart, [](const std::string& error) { LogError("Failed to CompleteTutorial. MessageL " + error); });
  });
  Answer(debug.CompleteTutorialStepCallback, [this, restart] {
    _clients->GetPlayerClient().CompleteTutorialStep(restart, [](const std::string& error) {
      LogError("Failed to CompleteTutorialStep. MessageL " + error);
    });
  });
}

}  // namespace Skelder
