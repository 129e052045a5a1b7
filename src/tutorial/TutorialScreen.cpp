#include "tutorial/TutorialScreen.h"

#include <algorithm>

#include "engine/canvas/CanvasSystem.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void SteeringText::ReadFrom(const JsonValue& json) {
  if (json.IsString()) {
    Keys = Touch = json.AsString();
  } else {
    Keys = json.Need("Keys").AsString();
    Touch = json.Need("Touch").AsString();
  }
}

TutorialScreen::TutorialScreen(const ViewControllerFactory& screens, GameplayViewController& gameplay,
                               ClientMatch& match)
    : Screens(screens),
      GameplayVC(gameplay),
      View(gameplay.GetView()),
      Match(match),
      _panel(*View.Controls->Parent()),
      _dialog(*screens.Shared.Templates.Create("ui/DialogView", &_panel).Get<DialogView>()) {}

bool TutorialScreen::HasBegun() const {
  const MatchReferee* referee = Match.Referee();
  return referee && referee->State() == MatchState::Running && Match.MainPlayer.IsStarted &&
         Match.MainPlayer.IsLocal();
}

void TutorialScreen::WatchFingers() {
  const auto& touches = GetWorld().Service<CanvasSystem>().Window().Input().Touches;
  const auto isFinger = [](const Touch& touch) { return touch.Finger != Touch::Mouse; };
  if (_isTouched || std::ranges::none_of(touches, isFinger)) return;
  _isTouched = true;
  if (_said.Keys != _said.Touch) Say(_said);
}

void TutorialScreen::Say(const SteeringText& text) {
  _said = text;
  const std::string& key = _isTouched ? text.Touch : text.Keys;
  _dialog.SetDialogText(key.empty() ? "" : Localized(GetWorld(), key));
}

SceneObject& TutorialScreen::MakeSheet(const std::string& name) {
  SceneObject& sheet = GetWorld().Create(name, &_panel);
  auto& rect = sheet.Add<RectTransform>();
  rect.SetAnchors({0, 0}, {1, 1});
  rect.SetSizeDelta({});
  return sheet;
}

PointerView& TutorialScreen::CreatePointerView(SceneObject& sheet) {
  return *Screens.Shared.Templates.Create("ui/PointerView", &sheet).Get<PointerView>();
}

PointerView& TutorialScreen::PointAt(SceneObject& sheet, const SceneObject& target) {
  PointerView& pointer = CreatePointerView(sheet);
  pointer.AnimateArrowMove({.Direction = PointerView::PointerDirection::Bottom});
  pointer.FollowWorldPosition(target);
  return pointer;
}

}  // namespace Skelder
