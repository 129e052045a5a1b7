#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/Signal.h"
#include "engine/view/Clip.h"

namespace Skelder {

class IContent;
class ModelRenderer;

// The animations of a kind of model, and the rules by which they follow each other, in
// "animators/<name>.json". Each layer has one state at a time, whose clip moves its joints. Later layers
// cover earlier ones.
struct AnimatorState {
  std::vector<std::string> Clips;  // if empty, the layers below are visible
  // The parameter that selects one of several clips; the last one is used for higher values
  std::string Choose;
  float Speed = 1;
  std::string SpeedBy;  // a parameter by which Speed is multiplied
  std::string Next;     // the next state after a clip that doesn't loop; with "" it stays in its last pose
  float Fade = 0.1f;    // seconds for the change to this state
  static constexpr auto Fields =
      FieldList(Field("Clips", &AnimatorState::Clips), Field("Choose", &AnimatorState::Choose),
                Field("Speed", &AnimatorState::Speed), Field("SpeedBy", &AnimatorState::SpeedBy),
                Field("Next", &AnimatorState::Next), Field("Fade", &AnimatorState::Fade));
};

struct AnimatorCondition {
  std::string Name;
  std::optional<float> Above, Below;
  static constexpr auto Fields =
      FieldList(Field("Name", &AnimatorCondition::Name), Field("Above", &AnimatorCondition::Above),
                Field("Below", &AnimatorCondition::Below));
};

struct AnimatorTransition {
  std::string From;  // "" means any state
  std::string To;
  std::vector<AnimatorCondition> If;  // all of these must be true
  std::string Trigger;                // and this must be set; it is then cleared
  static constexpr auto Fields =
      FieldList(Field("From", &AnimatorTransition::From), Field("To", &AnimatorTransition::To),
                Field("If", &AnimatorTransition::If), Field("Trigger", &AnimatorTransition::Trigger));
};

struct AnimatorLayer {
  std::string Name;
  std::string Start;
  bool Additive = false;
  std::map<std::string, AnimatorState> States;
  std::vector<AnimatorTransition> Transitions;
  static constexpr auto Fields =
      FieldList(Field("Name", &AnimatorLayer::Name), Field("Start", &AnimatorLayer::Start),
                Field("Additive", &AnimatorLayer::Additive), Field("States", &AnimatorLayer::States),
                Field("Transitions", &AnimatorLayer::Transitions));
};

// {"Like": "Animal", "Replace": {"Walk": "Waddle"}, ...} starts with that plan. Clips, parameters and layers
// with the same names are replaced.
struct AnimatorPlan {
  static constexpr std::string_view Folder = "animators";
  std::map<std::string, float> Parameters;
  std::vector<AnimatorLayer> Layers;
  void ReadFrom(const JsonValue& json);

  std::string Name;
  std::map<std::string, ClipRef> Clips;
};
using AnimatorPlanRef = std::shared_ptr<const AnimatorPlan>;

class AnimatorLibrary {
public:
  explicit AnimatorLibrary(IContent& content) : _content(content) {}
  // Throws ContentError if something that the plan names is missing.
  AnimatorPlanRef Get(const std::string& name);
  ClipRef GetClip(const std::string& name);

private:
  IContent& _content;
  std::map<std::string, AnimatorPlanRef> _plans;
  std::map<std::string, ClipRef> _clips;
};

// Moves the joints of a model on its object or below it.
class Animator final : public Component, public IFrameObserver {
public:
  std::string PlanName;  // set by templates
  float Speed = 1;
  static constexpr auto Fields =
      FieldList(Field("Plan", &Animator::PlanName), Field("Speed", &Animator::Speed));

  void SetPlan(AnimatorPlanRef plan);

  // Parameters that the plan doesn't use are also stored.
  void SetFloat(const std::string& name, float value) { _parameters[name] = value; }
  void SetInteger(const std::string& name, int value) { _parameters[name] = static_cast<float>(value); }
  float GetFloat(const std::string& name) const;
  void SetTrigger(const std::string& name) { _triggers[name] = true; }

  // `start` is from 0 to 1 of the clip. Without it, a state that is already playing continues. If `layer` is
  // -1, the first layer with this state is used. Does nothing if there is no such layer or state.
  void Play(const std::string& state, int layer = -1, std::optional<float> start = {});
  int LayerIndex(const std::string& name) const;  // Returns -1 if there is none.
  const std::string& StateOf(int layer) const;

  // Raised for the events in the clips that are playing, with their names.
  Signal<const std::string&> ClipEventFired;

  void OnFrame() override;

protected:
  void ValuesSet() override;

private:
  struct Pose {
    Quat Turn;
    Vec3 Move, Scale{1, 1, 1};
  };
  using Tracks = std::vector<const ClipTrack*>;  // one for each joint
  struct Playing {
    const std::string* Name = nullptr;
    const AnimatorState* State = nullptr;
    const Clip* Shown = nullptr;
    float Time = 0;
  };
  struct LayerNow {
    Playing Current, Previous;
    float Fade = 1;  // how much of Current is visible, from 0 to 1
  };

  void Begin(size_t layer, const std::string& state, std::optional<float> start);
  void Advance(size_t layer, float seconds);
  void TakeTransitions(size_t layer);
  void Apply(const AnimatorLayer& layer, const LayerNow& now);
  static void Blend(Pose& pose, const ClipTrack& track, float time, float weight, bool additive);
  const Tracks& TracksOf(const Clip& clip);
  const ModelRenderer* Moved();

  AnimatorPlanRef _plan;
  std::map<std::string, float> _parameters;
  std::map<std::string, bool> _triggers;
  std::vector<LayerNow> _layers;
  Ref<ModelRenderer> _model;
  std::unordered_map<const Clip*, Tracks> _tracks;
  std::vector<Pose> _poses;
};

}  // namespace Skelder
