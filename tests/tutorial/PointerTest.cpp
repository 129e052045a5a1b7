/*
 * Checks the tutorial's pointer against a weapon stick, by what the player would see instead of by
 * the pointer's inner state. The fixture builds a screen with both and lets the pointer follow the
 * stick; Seen() then turns the shown hint into a short text to compare. The tests cover switching
 * between hints, giving the stick back when a hint ends, and following a thing in the world until
 * it is destroyed.
 */
#include "engine/view/Stage.h"
#include "hud/Register.h"
#include "tutorial/PointerView.h"
#include "tutorial/Register.h"
#include "ui/Screens.h"

namespace Skelder {
namespace {

// A pointer at a stick on an otherwise empty screen.
struct PointerTest : ScreenTest {
  PointerTest() {
    AddHudComponents(Registry);
    AddTutorialComponents(Registry);
    SceneObject& screen = Show(R"({"Canvas": {}, "Children": [
      {"Name": "Stick", "Template": "ui/WeaponStick", "Rect": {"Position": [-500, -200]}},
      {"Name": "Pointer", "Template": "ui/PointerView"}]})");
    Stick = screen.Find("Stick")->Get<WeaponJoystick>();
    Disc = Stick->GetObject().Find("Background");
    Handle = Disc->Find("Handle")->Get<RectTransform>();
    Pointer = screen.Find("Pointer")->Get<PointerView>();
    Pointer->FollowUIPosition(*Stick->Get<RectTransform>());
  }
  // Returns the picture that the player sees, where it is, and how far the stick is pushed.
  std::string Seen() const {
    SceneObject& images = *Pointer->GetObject().Find("Images");
    std::string seen;
    const auto add = [&seen](const std::string& what, Vec2 place) {
      seen += what + " " + std::to_string(std::lround(place.x)) + " " + std::to_string(std::lround(place.y));
    };
    for (SceneObject* picture : images.Children()) {
      if (!picture->IsActive()) continue;
      // The place is that of the common parent, measured from the stick, so it doesn't depend on
      // where the stick is on the screen. A second picture left active would add its own words and
      // fail the comparison.
      add(picture->Name, Where(images) - Where(Stick->GetObject()));
      if (picture->Name == "Key") seen += " " + picture->GetInChildren<Text>()->Value;
      if (picture->LocalScale().x > 1) seen += " large";
    }
    // Subtracting the transformed origin leaves only the direction, so a turned parent shows as a
    // negative y wherever it stands.
    const Vec3 up = images.ToWorld({0, 1, 0}) - images.ToWorld({});
    if (up.y < 0) seen += " upside down";
    if (Disc->IsActive()) add(", stick", Handle->AnchoredPosition());
    return seen;
  }
  // Goes by the alpha, because a hidden pointer may still be an active object.
  bool IsVisible() const { return Pointer->GetObject().Get<AlphaGroup>()->Alpha > 0; }

  Ref<WeaponJoystick> Stick;
  Ref<SceneObject> Disc;
  Ref<RectTransform> Handle;
  Ref<PointerView> Pointer;
};

TEST_F(PointerTest, ShowsEachHintAsIfItWereTheFirst) {
  using enum PointerView::PointerDirection;
  constexpr double moment = 0.1;
  // 0.1 of 0.1001 seconds is 99.9% of the duration, and Seen() rounds away a small remainder:
  // 119.88 reads as 120.
  constexpr float way = 0.1001f;  // A hand is nearly at the end of its way after the moment.
  const std::pair<const char*, std::function<void()>> hints[] = {
      {"LeftHand 0 120, stick 0 120",
       [&] { Pointer->AnimateDragMove({.Distance = 120, .Duration = way}, Stick.Get()); }},
      {"RightHand 60 0",
       [&] {
         Pointer->AnimateDragMove({.Distance = 60, .Direction = Right, .Duration = way, .LeftHand = false});
       }},
      {"Arrow 0 100 upside down", [&] { Pointer->AnimateArrowMove({.Distance = 100, .Direction = Bottom}); }},
      {"HighlightSign 0 0 large", [&] { Pointer->AnimatePointerClick(2); }},
      {"HighlightSign 0 0", [&] { Pointer->AnimatePointerClick(1); }},
      {"Key 0 0 W", [&] { Pointer->AnimateKey("W"); }},
      {"Mouse 0 0", [&] { Pointer->AnimateKey(""); }},
  };
  // The stick drag is played before each hint, so a picture, turn, scale or pushed stick that it
  // leaves behind shows up in the next text. It also follows each of the other hints in turn,
  // except the last.
  for (const auto& each : hints)
    for (const auto* hint : {&hints[0], &each}) {
      hint->second();
      Frame(moment);
      EXPECT_EQ(Seen(), hint->first);
    }
}

TEST_F(PointerTest, StaysAtItsTargetAndLeavesNothingBehind) {
  const auto push = [this] {
    Pointer->Show();
    Pointer->AnimateDragMove({.Distance = 100, .Duration = 1.f}, Stick.Get());
    Frame(0.1);
    EXPECT_TRUE(IsVisible());
    EXPECT_NE(Handle->AnchoredPosition(), Vec2{}) << "the stick doesn't show what to do";
  };
  push();
  // The stick moves while the hint is running, so a place remembered from the start would fail
  // here.
  Stick->Get<RectTransform>()->SetAnchoredPosition({300, 100});
  Frame();
  EXPECT_LT((Where(Pointer->GetObject()) - Where(Stick->GetObject())).Length(), 1);
  Pointer->Hide();
  Frame(0.1);
  EXPECT_FALSE(IsVisible());
  EXPECT_FALSE(Disc->IsActive()) << "the stick stays visible without the hint";
  push();
  // Here the hint ends without Hide(): switching off the object alone has to release the stick
  // too.
  Pointer->GetObject().SetActive(false);
  EXPECT_FALSE(Disc->IsActive()) << "the stick stays visible after the step";
  Pointer->GetObject().SetActive(true);
  push();
  Finger(TouchPhase::Began, Where(Stick->GetObject()), 1);
  // The hint pushes the knob upwards and the finger pushes it 60 to the right, so x tells which of
  // them has it.
  Finger(TouchPhase::Moved, Where(Stick->GetObject()) + Vec2{60, 0}, 1);
  Frame(0.1);
  EXPECT_NEAR(Handle->AnchoredPosition().x, 60, 1) << "the hand takes the knob from the player's finger";
  Pointer->Hide();
  EXPECT_TRUE(Disc->IsActive()) << "the stick disappears under the player's finger";
  Finger(TouchPhase::Ended, {}, 1);
  Game.Destroy(&Stick->GetObject());
  Frame();
  EXPECT_FALSE(IsVisible()) << "a hint to a button that is gone";
}

TEST_F(PointerTest, FollowsThingsInTheArenaUntilTheyAreGone) {
  Game.AddService<Stage>(Game, Picture, Content);
  SceneObject& eyes = Game.Create("Eyes");
  eyes.SetTag("MainCamera");
  eyes.Add<Camera>();
  SceneObject& weapon = Game.Create("Weapon");
  weapon.SetPosition({0, 0, 10});
  Pointer->FollowWorldPosition(weapon);
  // Read without a frame in between: FollowWorldPosition() has to place the pointer at once.
  const Vec2 ahead = Where(Pointer->GetObject());
  const Vec2 middle{1101, 562.5f};
  EXPECT_LT((ahead - middle).Length(), 1);
  weapon.SetPosition({2, 0, 10});
  Frame();
  EXPECT_GT(Where(Pointer->GetObject()).x, ahead.x);
  Game.Destroy(&weapon);
  Frame();
  EXPECT_FALSE(IsVisible()) << "an arrow stays where a weapon was";
}

}  // namespace
}  // namespace Skelder
