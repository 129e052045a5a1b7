/*
 * Shows the tutorial's texts and arrows on the screen of a match. Say remembers the last text, so
 * that WatchFingers can show its other variant when the player changes between fingers and keys.
 * Sheets are layers on the same panel as the controls, and arrows to things in the arena go to a
 * second layer that the controls cover.
 */
#include "tutorial/TutorialScreen.h"

#include "engine/CodeNeeds.h"
#include "hud/KeyControls.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {

// Ends together with the sheet on whose object it is.
struct LayerBelow final : Component {
  // This layer is a sibling of the sheet, not its child, so destroying the sheet wouldn't remove
  // it without this component.
  Ref<SceneObject> Layer;
  void OnDestroy() override {
    if (Layer) GetWorld().Destroy(Layer.Get());
  }
};

}  // namespace

void SteeringText::ReadFrom(const JsonValue& json) {
  if (json.IsString()) {
    Keys.ReadFrom(json);
    Touch = Keys;
  } else {
    Keys.ReadFrom(json.Need("Keys"));
    Touch.ReadFrom(json.Need("Touch"));
  }
}

// Members are initialized in the order of their declaration: the panel needs View, the dialog
// needs the panel, and GetWorld needs Match.
TutorialScreen::TutorialScreen(const ViewControllerFactory& screens, GameplayViewController& gameplay,
                               ClientMatch& match, const std::string& dialog)
    : Screens(screens),
      GameplayVC(gameplay),
      View(gameplay.GetView()),
      Match(match),
      _panel(*View.Controls->Parent()),
      _dialog(*screens.Shared.Templates.Create(dialog, &_panel).Get<DialogView>()),
      _isTouched(UsesFingers(GetWorld())) {}

bool TutorialScreen::HasBegun() const {
  const MatchReferee* referee = Match.Referee();
  return referee && referee->State() == MatchState::Running && Match.MainPlayer.IsStarted &&
         Match.MainPlayer.IsLocal();
}

void TutorialScreen::WatchFingers() {
  const bool isTouched = UsesFingers(GetWorld());
  if (std::exchange(_isTouched, isTouched) == isTouched) return;
  // A text with the same key for both ways of steering needs no refresh.
  if (_said.Keys != _said.Touch) Say(_said);
}

void TutorialScreen::Say(const SteeringText& text) {
  _said = text;
  const std::string& key = _isTouched ? text.Touch : text.Keys;
  // An empty key clears the dialog, which is how Hush works.
  _dialog.SetDialogText(key.empty() ? "" : Localized(GetWorld(), key, KeyNames::Of(GetWorld()).ForText()));
}

SceneObject& TutorialScreen::MakeSheet(const std::string& name) {
  SceneObject& sheet = GetWorld().Create(name, &_panel);
  auto& rect = sheet.Add<RectTransform>();
  rect.SetAnchors({0, 0}, {1, 1});
  rect.SetSizeDelta({});
  return sheet;
}

SceneObject& TutorialScreen::BelowControls(SceneObject& sheet) {
  auto& below = sheet.GetOrAdd<LayerBelow>().Layer;
  if (!below) {
    below = &MakeSheet(sheet.Name + "BelowControls");
    // Taking the index of the controls puts the layer just beneath them.
    below->SetSiblingIndex(View.Controls->SiblingIndex());
  }
  return *below;
}

PointerView& TutorialScreen::CreatePointerView(SceneObject& sheet) {
  return CreateObject<"ui/PointerView", PointerView>(Screens.Shared.Templates, &sheet);
}

PointerView& TutorialScreen::PointAt(SceneObject& sheet, const SceneObject& target, float above) {
  PointerView& pointer = CreatePointerView(BelowControls(sheet));
  pointer.AnimateArrowMove({.Distance = above, .Direction = PointerView::PointerDirection::Bottom});
  pointer.FollowWorldPosition(target);
  return pointer;
}

}  // namespace Skelder
