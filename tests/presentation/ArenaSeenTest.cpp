#include <gtest/gtest.h>

#include "client/Components.h"
#include "core/AssetBundleLibrary.h"
#include "core/Layers.h"
#include "engine/Template.h"
#include "engine/canvas/StyledContent.h"
#include "engine/view/RecordingView.h"
#include "engine/view/Stage.h"

namespace Skelder {
namespace {

struct ArenaSeenTest : testing::Test {
  ArenaSeenTest() { AddClientComponents(Registry); }
  std::shared_ptr<IContent> Plain = AssetBundleLibrary::OpenLocalBundle(),
                            Content = std::make_shared<StyledContent>(*Plain);
  RecordingView View;
  World Game{{.Layers = GameLayers()}};
  Stage& Shown = Game.AddService<Stage>(Game, View, *Content);
  ComponentRegistry Registry;
  TemplateLibrary& Templates = Game.AddService<TemplateLibrary>(Game, *Content, Registry);
};

TEST_F(ArenaSeenTest, EmbersGoOut) {
  Templates.Create("arena/Campfire");
  const auto most = [&] {
    size_t objects = 0;
    for (int frame = 0; frame < 100; frame++) {
      Game.Advance(0.05);
      objects = std::max(objects, Game.ObjectCount());
    }
    return objects;
  };
  const size_t first = most();
  for (int again = 0; again < 3; again++) most();
  EXPECT_LE(most(), first + 2) << "a long match would slow the game";
}

}  // namespace
}  // namespace Skelder
