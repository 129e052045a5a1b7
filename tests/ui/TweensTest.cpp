#include "ui/CurrencyBurst.h"
#include "ui/Screens.h"
#include "ui/TouchDrag.h"
#include "ui/UITween.h"

namespace Skelder {
namespace {

struct TweensTest : ScreenTest {
  SceneObject& Make(const std::string& element) {
    return *Show(R"({ "Name": "Screen", "Canvas": {}, "CanvasCamera": {}, "Children": [ )" + element + " ] }")
                .Children()[0];
  }
};

TEST_F(TweensTest, AnActionWaitsRunsAndEndsAtItsCurve) {
  SceneObject& element = Make(R"({ "Name": "Element", "Rect": { "Position": [0, 0] }, "Image": {},
    "UITween_ActionPlayer": { "Actions": [
      { "Name": "Go", "Delay": 0.5, "Duration": 1, "Effect": {
          "Move": { "Offset": [100, 0, 0], "X": [[0, 0], [1, 1.2]] }, "Recolor": { "Colors": "#00ff00", "Blend": "AlphaOnly" } } },
      { "Name": "Go", "Delay": 0.5, "Duration": 1, "Effect": { "Scale": { "X": [[0, 1], [1, 2]] } } },
      { "Name": "Back", "Duration": 1, "Revert": true, "Effect": { "Move": { "Offset": [100, 0, 0], "X": [[0, 0], [1, 1]] } } }
    ] } })");
  auto& player = *element.Get<UITween_ActionPlayer>();
  player.PlayActionByName("None");
  player.PlayActionByName("Go");
  Run(0.45);
  EXPECT_NEAR(element.LocalPosition().x, 0, 0.01f);
  Run(0.6);
  EXPECT_NEAR(element.LocalPosition().x, 60, 15);
  Run(0.6);
  EXPECT_NEAR(element.LocalPosition().x, 120, 0.1f);
  EXPECT_NEAR(element.LocalScale().x, 2, 0.01f);
  player.PlayActionByName("Back");
  Frame();
  EXPECT_GT(element.LocalPosition().x, 95);
  Run(1.1);
  EXPECT_NEAR(element.LocalPosition().x, 0, 0.1f);
}

// The first column makes room for itself, and the panel grows, while the elements move.
TEST_F(TweensTest, MovingElementsFollowTheirLayoutAndTheirCorner) {
  for (const char* effect : {R"("Move": { "Offset": [0, 80, 0], "X": [[0, 0], [0.5, 1], [1, 0]] })",
                             R"("Swipe": { "From": "Left", "Curve": [[0, 0], [1, 1]] })"}) {
    const std::string moves =
        R"("UITween_OnEvent": { "OnStart": { "Duration": 1, "Effect": { )" + std::string(effect) + " } } }";
    SceneObject& panel = Make(R"({ "Name": "Panel", "Rect": { "Size": [600, 400] }, "Children": [
      { "Name": "Row", "Rect": { "Anchor": "Fill" }, "Layout": { "Kind": "Row" }, "Children": [
        { "Name": "First", "Rect": {} }, { "Name": "Second", "Rect": {}, )" +
                              moves + R"( } ] },
      { "Name": "Corner", "Rect": { "Anchor": "TopRight", "Size": [100, 100] }, )" +
                              moves + " } ] }");
    SceneObject &second = *panel.Find("Row/Second"), &corner = *panel.Find("Corner");
    Run(0.5);
    EXPECT_GT(Distance(Where(second), Where(panel) + Vec2{-150, 150}), 50) << effect;
    panel.Find("Row/First")->Get<RectTransform>()->SetWidth(250);
    panel.Get<RectTransform>()->SetSize({800, 400});
    Run(0.6);
    EXPECT_LT(Distance(Where(second), Where(panel) + Vec2{-400 + 250 + 50, 150}), 1) << effect;
    EXPECT_LT(Distance(Where(corner), Where(panel) + Vec2{350, 150}), 1) << effect;
  }
}

TEST_F(TweensTest, AnActionThatCouldNotMoveIsAMistake) {
  for (
      const std::string action :
      {R"({ "Effect": { "Scale": { "X": 2 } } })",
       R"({ "Duration": 1, "Effect": { "MoveTowards": { "X": [[0, 0], [1, 1]], "OffsetX": 0, "OffsetY": 0 } } })"})
    EXPECT_THROW(Make(R"({ "Rect": {}, "UITween_OnEvent": { "OnEnable": )" + action + " } }"), ContentError)
        << action;
}

TEST_F(TweensTest, AButtonGivesUnderTheFinger) {
  SceneObject& button = Make(R"({ "Name": "Close", "Template": "ui/CloseButton",
    "Rect": { "Anchor": "TopRight", "Position": [-30, -20], "Size": [100, 100] } })");
  const Vec2 middle = Where(button);
  Frame();
  Finger(TouchPhase::Began, middle);
  Run(0.1);
  EXPECT_NEAR(button.LocalScale().x, 0.9f, 0.01f);
  EXPECT_LT(Distance(Where(button), middle), 0.1f) << "towards its corner";
  Finger(TouchPhase::Ended, middle);
  Run(0.3);
  EXPECT_NEAR(button.LocalScale().x, 1, 0.001f);
}

TEST_F(TweensTest, CoinsFlyToTheLabelThatCountsThem) {
  SceneObject& panel = Make(R"({ "Name": "Panel", "Rect": { "Anchor": "Fill" }, "Children": [
    { "Name": "Counter", "Rect": { "Position": [500, 300] }, "Text": { "Text": "100" },
      "UITween_Add_Currency": { "FromCurrent": true, "Duration": 1 } },
    { "Name": "Coins", "Rect": { "Position": [0, 0] }, "UITween_CurrenciesToTarget": {
      "Sprite": "Coin", "Target": "Panel/Counter", "Duration": 0.5, "StartLife": 1, "Range": [20, 20],
      "Bursts": [ { "Time": 0.1, "Count": 2.5, "Repeat": 2, "Interval": 0.1 } ] } } ] })");
  auto& coins = *panel.GetInChildren<UITween_CurrenciesToTarget>();
  coins.Play();
  Run(0.15);
  EXPECT_EQ(coins.Flying(), 3u);
  Run(0.1);
  EXPECT_EQ(coins.Flying(), 6u);
  Run(0.83);
  ASSERT_GT(coins.Flying(), 0u);
  EXPECT_LT(Distance(Where(*coins.GetObject().Children().front()), Where(*panel.Find("Counter"))), 60);
  Run(0.3);
  EXPECT_EQ(coins.Flying(), 0u);
  EXPECT_TRUE(coins.GetObject().Children().empty());

  auto& counter = *panel.GetInChildren<UITween_Add_Currency>();
  const std::string& text = counter.Get<Text>()->Value;
  counter.PlayAdd(50);
  Run(0.5);
  EXPECT_NEAR(std::stoi(text), 125, 3);
  Run(0.6);
  EXPECT_EQ(text, "150");
  counter.PlayAdd(50);
  Run(1.1);
  EXPECT_EQ(text, "200");
}

TEST_F(TweensTest, ADragBeginsOnlyBesideTheElements) {
  SceneObject& screen =
      Make(R"({ "Name": "Room", "Rect": { "Anchor": "Fill" }, "TouchDrag": { "TapTolerance": 5 },
    "Children": [ { "Name": "Button", "Rect": { "Anchor": "BottomLeft", "Size": [200, 200] }, "Image": {} } ] })");
  auto& drag = *screen.Get<TouchDrag>();
  int taps = 0;
  drag.TapHappened.ConnectForever([&](Vec2) { taps++; });
  auto touch = [&](TouchPhase phase, Vec2 at, int finger = 1) {
    Touch touched;
    touched.Finger = finger;
    touched.Phase = phase;
    touched.Position = at;
    Window.Now.Touches = {touched};
    Frame();
  };
  touch(TouchPhase::Began, {100, 100});
  touch(TouchPhase::Moved, {600, 600});
  EXPECT_FALSE(drag.IsDragging());
  touch(TouchPhase::Ended, {600, 600});

  touch(TouchPhase::Began, {600, 600});
  touch(TouchPhase::Began, {700, 700}, 2);
  touch(TouchPhase::Moved, {760, 600});
  ASSERT_EQ(drag.Fingers().size(), 1u);
  EXPECT_NEAR(drag.Fingers()[0].InputDelta.x, 160 * 0.4f / 160, 0.001f);
  touch(TouchPhase::Ended, {700, 700}, 2);
  EXPECT_TRUE(drag.IsDragging());
  touch(TouchPhase::Ended, {760, 600});
  EXPECT_FALSE(drag.IsDragging());
  EXPECT_EQ(taps, 0);

  touch(TouchPhase::Began, {600, 600});
  touch(TouchPhase::Ended, {600, 600});
  EXPECT_EQ(taps, 1);
  touch(TouchPhase::Began, {600, 600});
  Run(0.25);
  touch(TouchPhase::Ended, {600, 600});
  EXPECT_EQ(taps, 1);
}

}  // namespace
}  // namespace Skelder
