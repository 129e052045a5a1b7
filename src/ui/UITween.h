#pragma once

#include <optional>
#include <vector>

#include "engine/Asset.h"
#include "engine/Curve.h"
#include "engine/canvas/Graphics.h"
#include "engine/canvas/Pointer.h"

// Animations that artists add to elements without code. An element has a player with actions, and each action
// runs an effect from "content/tweens/". In code, use engine/Tween.h instead.
namespace Skelder {

// An effect consists of movements and their curves over the time from 0 to 1. If there are two curves, the
// upper one is used. If Y is missing, X is used for both.
struct UITween_Effect {
  static constexpr std::string_view Folder = "tweens";
  using OptionalCurve = std::optional<CurveRange>;

  enum class SwipeFrom : int32_t { Top, Bottom, Right, Left };
  enum class BlendMode : int32_t { Switch, Mix, Add, Multiply, AlphaOnly };

  // Moves in from outside the screen. At 0, the element is outside.
  struct SwipeEffect {
    SwipeFrom From = SwipeFrom::Top;
    CurveRange Curve;
    static constexpr auto Fields =
        FieldList(Field("From", &SwipeEffect::From), Field("Curve", &SwipeEffect::Curve));
  };
  // Moves by an offset, which is reached at 1.
  struct MoveEffect {
    Vec3 Offset;
    CurveRange X;
    OptionalCurve Y;
    static constexpr auto Fields = FieldList(Field("Offset", &MoveEffect::Offset), Field("X", &MoveEffect::X),
                                             Field("Y", &MoveEffect::Y));
  };
  struct ScaleEffect {
    float Multiplier = 1;
    CurveRange X;
    OptionalCurve Y;
    static constexpr auto Fields = FieldList(Field("Multiplier", &ScaleEffect::Multiplier),
                                             Field("X", &ScaleEffect::X), Field("Y", &ScaleEffect::Y));
  };
  // Rotates to these angles, which are reached at 1.
  struct RotateEffect {
    Vec3 Angles;
    CurveRange X;
    OptionalCurve Y, Z;
    static constexpr auto Fields =
        FieldList(Field("Angles", &RotateEffect::Angles), Field("X", &RotateEffect::X),
                  Field("Y", &RotateEffect::Y), Field("Z", &RotateEffect::Z));
  };
  // Moves to the action's target, which is reached at 1. The offsets are added.
  struct MoveTowardsEffect {
    CurveRange X;
    OptionalCurve Y;
    CurveRange OffsetX, OffsetY;
    static constexpr auto Fields = FieldList(
        Field("X", &MoveTowardsEffect::X), Field("Y", &MoveTowardsEffect::Y),
        Field("OffsetX", &MoveTowardsEffect::OffsetX), Field("OffsetY", &MoveTowardsEffect::OffsetY));
  };
  struct RecolorEffect {
    ColorRange Colors;
    BlendMode Blend = BlendMode::Switch;
    static constexpr auto Fields =
        FieldList(Field("Colors", &RecolorEffect::Colors), Field("Blend", &RecolorEffect::Blend));
  };

  std::optional<ScaleEffect> Scale;
  std::optional<MoveEffect> Move;
  std::optional<MoveTowardsEffect> MoveTowards;
  std::optional<RotateEffect> Rotate;
  std::optional<SwipeEffect> Swipe;
  std::optional<RecolorEffect> Recolor;
  static constexpr auto Fields =
      FieldList(Field("Scale", &UITween_Effect::Scale), Field("Move", &UITween_Effect::Move),
                Field("MoveTowards", &UITween_Effect::MoveTowards), Field("Rotate", &UITween_Effect::Rotate),
                Field("Swipe", &UITween_Effect::Swipe), Field("Recolor", &UITween_Effect::Recolor));
};
constexpr auto EnumTable(UITween_Effect::SwipeFrom) {
  using enum UITween_Effect::SwipeFrom;
  return EnumNames<UITween_Effect::SwipeFrom>(
      {{"Top", Top}, {"Bottom", Bottom}, {"Right", Right}, {"Left", Left}});
}
constexpr auto EnumTable(UITween_Effect::BlendMode) {
  using enum UITween_Effect::BlendMode;
  return EnumNames<UITween_Effect::BlendMode>(
      {{"Switch", Switch}, {"Mix", Mix}, {"Add", Add}, {"Multiply", Multiply}, {"AlphaOnly", AlphaOnly}});
}

// Runs an effect once, or repeatedly.
class UITween_Action {
public:
  std::string Name;
  float Delay = 0, Duration = 0;  // seconds
  bool Loop = false;              // repeats without the delay
  bool Reset = false;             // returns to the start when it ends or is stopped
  bool Revert = false;            // plays the curves backwards
  bool NewRestTransform = false;  // starts from the element's present place
  Asset<UITween_Effect> Effect;
  Ref<SceneObject> Target;  // for MoveTowards
  BoundAction OnStart, OnDelay, OnStop, OnClipFinish;

  void Play();
  void Stop();
  // Returns false when there is nothing to change any more.
  bool Advance(float seconds);
  float GetActionTime() const { return Revert ? 1 - _actionTime : _actionTime; }
  bool IsPlaying() const { return _isPlaying; }

  void ReadFrom(const JsonValue& json);
  static constexpr auto Fields = FieldList(
      Field("Name", &UITween_Action::Name), Field("Delay", &UITween_Action::Delay),
      Field("Duration", &UITween_Action::Duration), Field("Loop", &UITween_Action::Loop),
      Field("Reset", &UITween_Action::Reset), Field("Revert", &UITween_Action::Revert),
      Field("NewRestTransform", &UITween_Action::NewRestTransform), Field("Effect", &UITween_Action::Effect),
      Field("Target", &UITween_Action::Target), Field("OnStart", &UITween_Action::OnStart),
      Field("OnDelay", &UITween_Action::OnDelay), Field("OnStop", &UITween_Action::OnStop),
      Field("OnClipFinish", &UITween_Action::OnClipFinish));

private:
  void SetDelay();
  float _time = 0, _delayTime = 0, _actionTime = 0;
  bool _isPlaying = false, _isDelayOver = false;
};

// Remembers how an element normally looks, and applies effects to that.
class UITween_ActionExecution {
public:
  explicit UITween_ActionExecution(SceneObject& element) : _element(&element) { NewRestTransform(); }
  void NewRestTransform();
  void UpdateAction(UITween_Action& action);

private:
  void Apply(const UITween_Effect& effect, float time, const SceneObject* target);
  void Shift(Vec2 by);
  void ActionSwipe(const UITween_Effect::SwipeEffect& swipe, float time);
  void ActionRecolor(const UITween_Effect::RecolorEffect& recolor, float time);

  Ref<SceneObject> _element;
  Vec3 _position, _angles, _scale;
  Vec2 _shift;
  Color _color;
};

// The actions of an element, played by name.
class UITween_ActionPlayer final : public Component, public IFrameObserver {
public:
  std::vector<UITween_Action> Actions;

  void PlayActions();
  void PlayActionByName(const std::string& name);
  void PlayActionByID(size_t index);
  void StopActions();
  void StopActionByName(const std::string& name);
  void StopActionByID(size_t index);

  void OnFrame() override;
  // For a template that calls one of the functions above with the name of an action. `where` is the place of
  // that call.
  void NeedAction(std::string name, std::string where) {
    _needed.emplace_back(std::move(name), std::move(where));
  }
  void ValuesSet() override;
  static constexpr auto Fields = FieldList(Field("Actions", &UITween_ActionPlayer::Actions));

protected:
  void Start() override { Execution(); }

private:
  UITween_ActionExecution& Execution();
  void Play(UITween_Action& action);
  // Logs a warning and returns null if there is no such action.
  UITween_Action* Find(size_t index);
  std::vector<std::pair<std::string, std::string>> _needed;  // until all values are set
  std::optional<UITween_ActionExecution> _execution;
};

// Plays actions when the element is created, each time it is enabled, and when it starts.
class UITween_OnEvent final : public Component, public IFrameObserver {
public:
  void OnFrame() override;

protected:
  void Awake() override { Play(_onAwake); }
  void OnEnable() override { Play(_onEnable); }
  void Start() override;

private:
  static void Play(UITween_Action& action) {
    if (action.Effect) action.Play();
  }
  UITween_Action _onEnable, _onAwake, _onStart;
  std::optional<UITween_ActionExecution> _execution;

public:
  static constexpr auto Fields =
      FieldList(Field("OnEnable", &UITween_OnEvent::_onEnable), Field("OnAwake", &UITween_OnEvent::_onAwake),
                Field("OnStart", &UITween_OnEvent::_onStart));
};

// Makes an element react when it is pressed. The element shrinks towards its middle, wherever its pivot is.
class UITween_Button final : public Component,
                             public IFrameObserver,
                             public IPointerDown,
                             public IPointerUp,
                             public IPointerEnter,
                             public IPointerExit {
public:
  void OnPointerDown(const PointerEvent&) override { Play(_pointerDown, _pointerUp); }
  void OnPointerUp(const PointerEvent&) override { Play(_pointerUp, _pointerDown); }
  void OnPointerEnter(const PointerEvent&) override { Play(_pointerEnter, _pointerExit); }
  void OnPointerExit(const PointerEvent&) override { Play(_pointerExit, _pointerEnter); }
  // Takes the element's present look for its normal one.
  void NewRestTransform() {
    if (_execution) _execution->NewRestTransform();
  }
  void OnFrame() override;

protected:
  void Start() override;

private:
  static void Play(UITween_Action& action, UITween_Action& opposite) {
    if (opposite.IsPlaying()) opposite.Stop();
    if (action.Effect) action.Play();
  }
  UITween_Action _pointerDown, _pointerUp, _pointerEnter, _pointerExit;
  std::optional<UITween_ActionExecution> _execution;

public:
  static constexpr auto Fields = FieldList(Field("PointerDown", &UITween_Button::_pointerDown),
                                           Field("PointerUp", &UITween_Button::_pointerUp),
                                           Field("PointerEnter", &UITween_Button::_pointerEnter),
                                           Field("PointerExit", &UITween_Button::_pointerExit));
};

// Starts players when something happens to the element or a pointer touches it, as the template says.
class UITween_EventHandler final : public Component {
protected:
  void Awake() override { _onAwake(); }
  void OnEnable() override { _onEnable(); }
  void Start() override { _onStart(); }
  void OnDisable() override { _onDisable(); }

private:
  BoundAction _onStart, _onAwake, _onEnable, _onDisable;

public:
  static constexpr auto Fields = FieldList(Field("OnStart", &UITween_EventHandler::_onStart),
                                           Field("OnAwake", &UITween_EventHandler::_onAwake),
                                           Field("OnEnable", &UITween_EventHandler::_onEnable),
                                           Field("OnDisable", &UITween_EventHandler::_onDisable));
};

class UITween_PointerHandler final : public Component,
                                     public IPointerDown,
                                     public IPointerUp,
                                     public IPointerClick,
                                     public IPointerEnter,
                                     public IPointerExit {
public:
  void OnPointerClick(const PointerEvent&) override { _onClick(); }
  void OnPointerEnter(const PointerEvent&) override { _onMouseEnter(); }
  void OnPointerExit(const PointerEvent&) override { _onMouseExit(); }
  void OnPointerDown(const PointerEvent&) override { _onMouseDown(); }
  void OnPointerUp(const PointerEvent&) override { _onMouseUp(); }

private:
  BoundAction _onClick, _onMouseEnter, _onMouseExit, _onMouseDown, _onMouseUp;

public:
  static constexpr auto Fields = FieldList(Field("OnClick", &UITween_PointerHandler::_onClick),
                                           Field("OnMouseEnter", &UITween_PointerHandler::_onMouseEnter),
                                           Field("OnMouseExit", &UITween_PointerHandler::_onMouseExit),
                                           Field("OnMouseDown", &UITween_PointerHandler::_onMouseDown),
                                           Field("OnMouseUp", &UITween_PointerHandler::_onMouseUp));
};

}  // namespace Skelder
