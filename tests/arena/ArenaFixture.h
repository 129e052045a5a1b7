#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/GameCore.h"
#include "core/Layers.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/CollisionSpace.h"

namespace Skelder {

// A match without rules or network, which tests advance by hand.
struct ArenaFixture : testing::Test {
  ArenaFixture() { Core.Setup({}); }

  SceneObject& Make(std::string name, Vec3 position, int layer = Layer::Default) {
    SceneObject& object = TheWorld.Create(std::move(name));
    object.SetPosition(position);
    object.SetLayer(layer);
    return object;
  }
  SceneObject& MakePlayer(Vec3 position) {
    SceneObject& player = Make("player", position, Layer::Player);
    player.Add<Body>();
    player.Add<Collider>();
    return player;
  }
  void Steps(int count) {
    for (; count > 0; count--) {
      Time.Seconds += Clock::FixedStepSeconds;
      TheWorld.FixedStep();
    }
  }

  ManualTimeSource Time;
  World TheWorld{{.Layers = GameLayers(), .IsClient = false, .Time = &Time}};
  GameCore& Core = GameCore::Of(TheWorld);
};

}  // namespace Skelder
