#pragma once

#include <map>
#include <string>

#include "engine/Names.h"
#include "hud/FingerWatch.h"
#include "hud/GameplayViewController.h"
#include "tutorial/DialogView.h"
#include "tutorial/PointerView.h"

namespace Skelder {

// A text that explains the controls: keys and mouse, or the screen while the player uses fingers. In content,
// it is the key of one text or {"Keys": ..., "Touch": ...}.
struct SteeringText {
  TextKey Keys, Touch;
  bool IsEmpty() const { return Keys.empty(); }
  void ReadFrom(const JsonValue& json);
};

// What the lesson and the tips have in common: a new player's match, and the texts and pointers on its
// screen.
class TutorialScreen {
public:
  // `dialog` is the template of the texts.
  TutorialScreen(const ViewControllerFactory& screens, GameplayViewController& gameplay, ClientMatch& match,
                 const std::string& dialog);

  const ViewControllerFactory& Screens;
  GameplayViewController& GameplayVC;
  GameplayView& View;
  ClientMatch& Match;
  World& GetWorld() const { return Match.GetWorld(); }
  MatchReferee& Referee() const { return *Match.Referee(); }

  // True when the match is running and the player is in it.
  bool HasBegun() const;
  SceneObject& Player() const { return Match.MainPlayer.Behaviour()->GetObject(); }
  template <class T>
  T& OfPlayer() const {
    return *Player().Get<T>();
  }

  // Must be called in each frame.
  void WatchFingers();
  bool IsSteeredByTouch() const { return _isTouched; }

  // Replaces the previous text.
  void Say(const SteeringText& text);
  void Hush() { Say({}); }

  // Creates an invisible layer above the controls. Everything that a step or tip shows or starts there ends
  // when this layer is destroyed.
  SceneObject& MakeSheet(const std::string& name);
  // Returns the part of a sheet that the controls cover. Arrows to things in the arena belong there, because
  // they can be anywhere on the screen.
  SceneObject& BelowControls(SceneObject& sheet);
  PointerView& CreatePointerView(SceneObject& sheet);
  // Shows an arrow this far above an object in the arena, in canvas units. Nearer, it would cover a standing
  // weapon.
  static constexpr float AboveWeapons = 128;
  PointerView& PointAt(SceneObject& sheet, const SceneObject& target, float above = AboveWeapons);

  void Conceal(SceneObject& element) { _concealed.emplace(&element, View.Conceal(element)); }
  void Reveal(SceneObject& element) { _concealed.erase(&element); }

private:
  SceneObject& _panel;  // part of the view that isn't hidden by a notch
  DialogView& _dialog;
  SteeringText _said;
  bool _isTouched;
  std::map<const SceneObject*, Hold> _concealed;
};

}  // namespace Skelder
