/*
 * Drives the client by hand, without a real clock: after Start() has made the app, Until() and
 * Wait() run frame after frame. A frame reads input, moves the manual clock and the world by the
 * same step, and keeps what the dialog says in Said. Start() has to come before Match() and
 * Player(), which go through App, and Player() also needs a current match.
 */
#pragma once

#include <gtest/gtest.h>
#include <map>
#include <set>

#include "client/AppDelegate.h"
#include "client/Client.h"
#include "core/PlayerPreferences.h"
#include "engine/view/RecordingView.h"
#include "screens/Matches.h"
#include "screens/ViewControllerFactory.h"
#include "tutorial/DialogView.h"

namespace Skelder {

// A new player's first run with keys and mouse, without a window.
struct NewPlayerTest : testing::Test {
  NewPlayerTest() : NewPlayerTest(std::make_unique<RecordingView>()) {}
  // The members are set in the order of their declaration: View takes its reference before the
  // pointer moves into Game, and Time exists before Game gets its address.
  explicit NewPlayerTest(std::unique_ptr<RecordingView> view)
      : View(*view), Game({.FrameRate = 1000, .Time = &Time}, std::move(view)), TheWorld(Game.GetWorld()) {
    TheWorld.Simulation = Random(1);  // so that the lesson is always the same
  }

  void Start(bool chooses, const std::string& character = "") {
    App.emplace(Game, BackendAddress{}, AppDelegate::Options{.Character = character});
    auto& player = TheWorld.Service<PlayerPreferences>();
    player.AlreadySortedABSelectCharacter = true;
    player.IsABSelectCharacter = chooses;
  }
  virtual void Frame() {
    View.PollInput();
    Time.Seconds += Clock::FixedStepSeconds;
    TheWorld.Advance(Clock::FixedStepSeconds);
    if (!Sentence().empty()) Said.insert(Sentence());
  }
  // The condition is checked after a frame, not before the first one. With 0.5 seconds it gets at
  // most 30 frames.
  bool Until(const std::function<bool()>& done, double seconds = 60) {
    for (int i = 0; i < seconds * 60; i++) {
      Frame();
      if (done()) return true;
    }
    return false;
  }
  void Wait(double seconds) {
    Until([] { return false; }, seconds);
  }

  // What the lesson or a tip says now
  std::string Sentence() const {
    const auto* dialog = TheWorld.FindFirst<DialogView>();
    return dialog && dialog->GetObject().IsActiveInHierarchy() ? dialog->DialogText() : "";
  }
  std::shared_ptr<ClientMatch> Match() const { return App->Screens()->Shared.Matches.Current(); }
  SceneObject& Player() const { return Match()->MainPlayer.Behaviour()->GetObject(); }

  ManualTimeSource Time;
  RecordingView& View;
  Client Game;
  World& TheWorld;
  std::optional<AppDelegate> App;
  std::set<std::string> Said;  // by the lesson and the tips
};

}  // namespace Skelder
