#pragma once

#include "characters/PlayerObject.h"
#include "net/ServerSpawnController.h"
#include "presentation/FightSeen.h"

namespace Skelder {

// What the player of a fox sees and hears of an animal that nobody plays.
struct MeetingTest : FightSeenTest {
  // Returns the client's copy of the animal.
  SceneObject& Meet(TestMatch::Participant& fox, const std::string& animal, Vec3 place = {0, 0, 1}) {
    SceneObject& player = CreatePlayerObject(
        Match.Server.TheWorld, *Match.Config->CharactersConfig.GetCharacterByKey(animal), place);
    player.Get<PlayerController>()->Setup({"Name of " + animal, animal, animal, "", 0, 0, 1}, true);
    ServerSpawnController::Of(Match.Server.TheWorld).SpawnObject(player);
    const auto* shown = Match.Copy<PlayerRendererController>(fox, player);
    for (int i = 0; i < 60 && !(shown && shown->Renderer()); i++) {
      Match.Steps(1);
      shown = Match.Copy<PlayerRendererController>(fox, player);
    }
    return Match.Copy<PlayerController>(fox, player)->GetObject();
  }
};

}  // namespace Skelder
