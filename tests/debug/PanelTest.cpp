#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/PlayerPreferences.h"
#include "debug/DebugView.h"
#include "engine/view/RecordingView.h"

namespace Skelder {
namespace {

struct PanelTest : testing::Test {
  // Returns the input that the game still receives in this frame.
  const WindowInput& Frame(const WindowInput& input = {}) {
    Screen->Next = input;
    View.Window().PollInput();
    return View.Window().Input();
  }
  const WindowInput& Press(Key key, const std::string& text = "") {
    return Frame({.Keys = {{key, true}}, .Text = text, .HeldKeys = {key}});
  }
  const WindowInput& Release(Key key) { return Frame({.Keys = {{key, false}}}); }
  const WindowInput& Touch(TouchPhase phase, Vec2 place) {
    return Frame({.Touches = {{.Phase = phase, .Position = place}}, .MousePosition = place});
  }
  void Tap(Vec2 place) {
    Touch(TouchPhase::Began, place);
    Touch(TouchPhase::Ended, place);
  }

  ManualTimeSource Time;
  World Game{{.Time = &Time}};
  PlayerPreferences& Player = Game.AddService<PlayerPreferences>(Game.AddService<Preferences>());
  RecordingView* Screen = new RecordingView;
  DebugView View{std::unique_ptr<IView>(Screen), Game};
};

TEST_F(PanelTest, TakesFromTheGameOnlyWhatIsDoneOnIt) {
  // Returns the position of the first field in the panel.
  const auto findField = [&]() -> std::optional<Vec2> {
    for (float y = 700; y > 20; y -= 6) {
      // all of this happens in one slow frame
      Frame({.Touches = {{.Phase = TouchPhase::Began, .Position = {60, y}},
                         {.Phase = TouchPhase::Ended, .Position = {60, y}}},
             .Keys = {{Key::D7, true}, {Key::D7, false}},
             .Text = "7",
             .MousePosition = {60, y}});
      if (Player.NumberOfMatchesPlayed == 7) return Vec2{60, y};
    }
    return std::nullopt;
  };
  EXPECT_FALSE(findField()) << "it is closed at first";
  EXPECT_EQ(Screen->Textures, 0);
  Press(Key::F1);
  Release(Key::F1);
  const auto field = findField();
  ASSERT_TRUE(field);

  const Vec2 besides{1200, 300};
  Tap(besides);
  EXPECT_EQ(Press(Key::D1, "1").Keys.size(), 1u);
  Release(Key::D1);
  EXPECT_EQ(Touch(TouchPhase::Began, besides).Touches.size(), 1u);
  EXPECT_EQ(Touch(TouchPhase::Ended, besides).Touches.size(), 1u);

  EXPECT_TRUE(Touch(TouchPhase::Began, *field).Touches.empty());
  EXPECT_TRUE(Touch(TouchPhase::Moved, besides).Touches.empty()) << "the finger came from the panel";
  EXPECT_TRUE(Touch(TouchPhase::Ended, besides).Touches.empty());
  Tap(*field);
  const WindowInput& typed = Press(Key::D1, "1");
  EXPECT_TRUE(typed.Keys.empty() && typed.HeldKeys.empty() && typed.Text.empty());
  Press(Key::F1);  // closes the panel while the other key is still pressed
  EXPECT_TRUE(Release(Key::D1).Keys.empty());
  EXPECT_EQ(Press(Key::D1).Keys.size(), 1u);
  EXPECT_EQ(Screen->Textures, 0);
}

TEST_F(PanelTest, NumbersStayWithinTheirLimits) {
  const auto options = DebugOptionsTable(Game, View.Window());
  const auto set = [&](const std::string& name, int32_t value) {
    const auto& number =
        std::get<DebugOption::Number>(std::ranges::find(options, name, &DebugOption::Name)->Kind);
    number.Set(value);
    return number.Get();
  };
  EXPECT_EQ(set("InLatencyMs", 20'000), 10'000);
  EXPECT_EQ(set("OutLossMs", 101), 100);
  EXPECT_EQ(set("Lerp", -5), 0);
  EXPECT_EQ(set("BotValue", -1), -1);
}

}  // namespace
}  // namespace Skelder
