#pragma once

#include <map>
#include <string>

#include "hud/GameplayViewController.h"
#include "tutorial/DialogView.h"
#include "tutorial/PointerView.h"

namespace Skelder {

// A text that names the controls: keys and mouse, until a finger touches the glass. In content it is the key
// of one text, or {"Keys": ..., "Touch": ...}.
struct SteeringText {
  std::string Keys, Touch;
  bool IsEmpty() const { return Keys.empty(); }
  void ReadFrom(const JsonValue& json);
};

// What lesson and tips share: the match of a new player, and all that speaks and points on its screen.
class TutorialScreen {
public:
  TutorialScreen(const ViewControllerFactory& screens, GameplayViewController& gameplay, ClientMatch& match);

  const ViewControllerFactory& Screens;
  GameplayViewController& GameplayVC;
  GameplayView& View;
  ClientMatch& Match;
  World& GetWorld() const { return Match.GetWorld(); }
  MatchReferee& Referee() const { return *Match.Referee(); }

  // The match runs, and the player has come in.
  bool HasBegun() const;
  SceneObject& Player() const { return Match.MainPlayer.Behaviour()->GetObject(); }
  template <class T>
  T& OfPlayer() const {
    return *Player().Get<T>();
  }

  // In each frame
  void WatchFingers();
  bool IsSteeredByTouch() const { return _isTouched; }

  // Replaces what was said before.
  void Say(const SteeringText& text);
  void Hush() { Say({}); }

  // An invisible sheet over the controls. What a step or tip puts there, and all that it has begun, ends with
  // the sheet.
  SceneObject& MakeSheet(const std::string& name);
  PointerView& CreatePointerView(SceneObject& sheet);
  // An arrow over something in the arena
  PointerView& PointAt(SceneObject& sheet, const SceneObject& target);

  void Conceal(SceneObject& element) { _concealed.emplace(&element, View.Conceal(element)); }
  void Reveal(SceneObject& element) { _concealed.erase(&element); }

private:
  SceneObject& _panel;  // of the view, beside its notch
  DialogView& _dialog;
  SteeringText _said;
  bool _isTouched = false;
  std::map<const SceneObject*, Hold> _concealed;
};

}  // namespace Skelder
