#include "match/client/ClientMatch.h"

#include "core/GameConfig.h"

namespace Skelder {

void ClientMatch::OnArenaReady() {
  if (_view) _view->Show(*this);
  Spawner.RegisterSpawnablePrefabs(GameCore::Of(_world).Match.GameConfig->CharactersConfig);
  for (auto* component : _world.FindAll<IMainPlayerDependencyInjector>())
    component->SetupMainPlayerHolder(MainPlayer);
}

}  // namespace Skelder
