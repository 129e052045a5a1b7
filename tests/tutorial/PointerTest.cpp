#include "engine/view/Stage.h"
#include "tutorial/PointerView.h"
#include "tutorial/Register.h"
#include "ui/Screens.h"

namespace Skelder {
namespace {

// A pointer at a stick on an otherwise empty screen.
struct PointerTest : ScreenTest {
  PointerTest() {
    AddTutorialComponents(Registry);
    SceneObject& screen = Show(R"({"Canvas": {}, "Children": [
      {"Name": "Stick", "Rect": {"Position": [-500, -200], "Size": [300, 300]}, "Children": [
        {"Name": "Handle", "Rect": {"Size": [100, 100]}}]},
      {"Name": "Pointer", "Template": "ui/PointerView"}]})");
    Stick = screen.Find("Stick")->Get<RectTransform>();
    Handle = Stick->GetObject().Find("Handle")->Get<RectTransform>();
    Pointer = screen.Find("Pointer")->Get<PointerView>();
    Pointer->FollowUIPosition(*Stick);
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
      add(picture->Name, Where(images) - Where(Stick->GetObject()));
      if (picture->Name == "Key") seen += " " + picture->GetInChildren<Text>()->Value;
      if (picture->LocalScale().x > 1) seen += " large";
    }
    const Vec3 up = images.ToWorld({0, 1, 0}) - images.ToWorld({});
    if (up.y < 0) seen += " upside down";
    if (Handle->AnchoredPosition() != Vec2{}) add(", stick", Handle->AnchoredPosition());
    return seen;
  }
  bool IsVisible() const { return Pointer->GetObject().Get<AlphaGroup>()->Alpha > 0; }

  Ref<RectTransform> Stick, Handle;
  Ref<PointerView> Pointer;
};

TEST_F(PointerTest, ShowsEachHintAsIfItWereTheFirst) {
  using enum PointerView::PointerDirection;
  constexpr double moment = 0.1;
  constexpr float way = 0.1001f;  // A hand is nearly at the end of its way after the moment.
  const std::pair<const char*, std::function<void()>> hints[] = {
      {"LeftHand 0 120, stick 0 120",
       [&] { Pointer->AnimateDragMove({.Distance = 120, .Duration = way}, Handle.Get()); }},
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
    Pointer->AnimateDragMove({.Distance = 100, .Duration = 1.f}, Handle.Get());
    Frame(0.1);
    EXPECT_TRUE(IsVisible());
    EXPECT_NE(Handle->AnchoredPosition(), Vec2{}) << "the stick doesn't show what to do";
  };
  push();
  Stick->SetAnchoredPosition({300, 100});
  Frame();
  EXPECT_LT((Where(Pointer->GetObject()) - Where(Stick->GetObject())).Length(), 1);
  Pointer->Hide();
  Frame(0.1);
  EXPECT_FALSE(IsVisible());
  EXPECT_EQ(Handle->AnchoredPosition(), Vec2{}) << "the stick stays aside without the hint";
  push();
  Pointer->GetObject().SetActive(false);
  EXPECT_EQ(Handle->AnchoredPosition(), Vec2{}) << "the stick stays aside after the step";
  Pointer->GetObject().SetActive(true);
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
