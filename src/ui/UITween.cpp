/*
 * Animates elements: once per frame, each component passes its actions to an execution, which
 * moves the action's clock forward and applies its effect at the resulting time. An action holds
 * its settings and clocks, while the look at rest is in the execution, which all actions of a
 * component share. Effects are reckoned from that rest and not from the last frame, so rounding
 * and repeated frames don't add up.
 */
#include "ui/UITween.h"

#include "engine/Log.h"
#include "engine/World.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"

namespace Skelder {

namespace {

float At(const CurveRange& curve, float time) {
  return curve.At(time, 1);
}
float At(const std::optional<CurveRange>& curve, const CurveRange& otherwise, float time) {
  return At(curve.value_or(otherwise), time);
}

Color Blended(const UITween_Effect::RecolorEffect& recolor, Color rest, float time) {
  using enum UITween_Effect::BlendMode;
  const Color to = recolor.Colors.At(time, 1);
  switch (recolor.Blend) {
    case Switch:
      return to;
    case Mix:
      // The last frame can run a little past the end: 0.52 s of a Duration of 0.5 gives 1.04, or
      // -0.04 with Revert.
      return Lerp(rest, to, Clamp01(time));
    case Add:
      return {rest.r + to.r, rest.g + to.g, rest.b + to.b, rest.a + to.a};
    case Multiply:
      return {rest.r * to.r, rest.g * to.g, rest.b * to.b, rest.a * to.a};
    case AlphaOnly:
      return rest.WithAlpha(to.a);
  }
  return rest;
}

}  // namespace

// Actions

void UITween_Action::ReadFrom(const JsonValue& json) {
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (!JsonDetail::ReadField(*this, key, value))
      JsonDetail::FailUnknownKey(json, key, JsonDetail::KnownKeys<UITween_Action>());
  });
  if (Effect && Duration <= 0) json.Fail("a Duration above 0 for the Effect");
  if (Effect && Effect->MoveTowards && !Target) json.Fail("the Target to which the Effect moves");
}

void UITween_Action::Play() {
  _time = 0;
  OnStart();
  _isPlaying = true;
  // The action time stands still during a delay, so a 1 left from the last run would make Advance
  // finish the action at once.
  if (_actionTime >= 1) _actionTime = 0;
  SetDelay();
}

void UITween_Action::SetDelay() {
  _delayTime = 0;
  _isDelayOver = Delay <= 0;
  if (_isDelayOver) OnDelay();
}

void UITween_Action::Stop() {
  _time = 0;
  _isPlaying = false;
  OnStop();
  if (Reset) SetDelay();
}

// The effect is applied during the delay too. The frame that ends the delay adds nothing to the
// effect's time: with a Delay of 0.1 and frames of 0.04 s, the third ends it (0.12) and the fourth
// brings _time to 0.04.
bool UITween_Action::Advance(float seconds) {
  if (!_isPlaying || !Effect || Duration <= 0) return false;
  if (_isDelayOver) {
    _time += seconds;
    _actionTime = _time / Duration;
  } else {
    _delayTime += seconds;
    _isDelayOver = _delayTime > Delay;
  }
  if (_actionTime < 1) return true;
  OnClipFinish();
  if (Loop) {
    _time = 0;
  } else {
    _isPlaying = false;
  }
  // The frame that ends the action then applies its start instead of its end. Without Reset, the
  // end is applied and stays.
  if (Reset) _actionTime = _time = 0;
  return true;
}

// Execution

void UITween_ActionExecution::NewRestTransform() {
  _position = _element->GetOrAdd<RectTransform>().Position();
  // A shift in progress becomes part of the new rest, so the next one counts from here.
  _shift = {};
  _angles = _element->LocalRotation().EulerAngles();
  _scale = _element->LocalScale();
  if (const auto* graphic = _element->Get<Graphic>()) _color = graphic->Color;
}

void UITween_ActionExecution::UpdateAction(UITween_Action& action) {
  if (_element && action.Advance(_element->GetWorld().Time.FrameSeconds))
    Apply(*action.Effect, action.GetActionTime(), action.Target.Get());
}

void UITween_ActionExecution::Apply(const UITween_Effect& effect, float time, const SceneObject* target) {
  SceneObject& element = *_element;
  if (const auto& scale = effect.Scale) {
    const float x = At(scale->X, time) * scale->Multiplier;
    const float y = At(scale->Y, scale->X, time) * scale->Multiplier;
    // Without its own Y, the curve X also scales z: 1.2 gives the rest times (1.2, 1.2, 1.2), but
    // with a Y of 0.5 it is (1.2, 0.5, 1).
    element.SetLocalScale({_scale.x * x, _scale.y * y, scale->Y ? _scale.z : _scale.z * x});
  }
  if (const auto& move = effect.Move) {
    const float x = At(move->X, time), y = At(move->Y, move->X, time);
    Shift({move->Offset.x * x, move->Offset.y * y});
  }
  if (const auto& towards = effect.MoveTowards; towards && target) {
    const float x = At(towards->X, time), y = At(towards->Y, towards->X, time);
    // Measured anew each frame, so a moving target is followed. From x 0 to a target at 200, a
    // curve at 0.5 and an offset of 10 give 110.
    const Vec3 way = target->Position() - _position;
    element.SetPosition(_position + Vec3{way.x * x + At(towards->OffsetX, time),
                                         way.y * y + At(towards->OffsetY, time), towards->Y ? 0 : way.z * x});
  }
  if (const auto& rotate = effect.Rotate) {
    const Vec3 to = rotate->Angles;
    element.SetLocalRotation(Quat::Euler({Lerp(_angles.x, to.x, At(rotate->X, time)),
                                          Lerp(_angles.y, to.y, At(rotate->Y, rotate->X, time)),
                                          Lerp(_angles.z, to.z, At(rotate->Z, rotate->X, time))}));
  }
  // Comes after Move and replaces its shift, because both set the same _shift.
  if (effect.Swipe) ActionSwipe(*effect.Swipe, time);
  if (effect.Recolor) ActionRecolor(*effect.Recolor, time);
}

// Moves the element this far away from its place, which anchors and layouts can change meanwhile.
void UITween_ActionExecution::Shift(Vec2 by) {
  // Only the difference is added: from a shift of 10 to one of 25, the element moves by 15.
  const Vec2 change = by - std::exchange(_shift, by);
  auto& rect = *_element->Get<RectTransform>();
  rect.SetAnchoredPosition(rect.AnchoredPosition() + change);
  // Otherwise a layout would move it back.
  _element->GetOrAdd<LayoutElement>().Offset += change;
}

void UITween_ActionExecution::ActionSwipe(const UITween_Effect::SwipeEffect& swipe, float time) {
  using enum UITween_Effect::SwipeFrom;
  const auto* canvas = _element->GetInParents<Canvas>();
  if (!canvas) return;
  const auto& rect = *_element->Get<RectTransform>();
  // at a distance of twice the element's size from the edge
  const Vec2 outside = canvas->Get<RectTransform>()->Size() / 2 + rect.Size() * 2;
  const Vec3 now = rect.LocalPosition();
  const Vec2 rest = Vec2{now.x, now.y} - _shift;
  Vec2 start = rest;
  if (swipe.From == Top || swipe.From == Bottom) {
    start.y = swipe.From == Top ? outside.y : -outside.y;
  } else {
    start.x = swipe.From == Right ? outside.x : -outside.x;
  }
  // With a canvas 1000 high, an element 100 high and a rest at y 100, Top starts at 500 + 200 =
  // 700. A curve at 0.25 leaves a shift of 600 * 0.75 = 450, and at 1 there is none.
  Shift((start - rest) * (1 - At(swipe.Curve, time)));
}

void UITween_ActionExecution::ActionRecolor(const UITween_Effect::RecolorEffect& recolor, float time) {
  // Starts from the remembered color; with the present one, Add and Multiply would build up with
  // every frame.
  if (auto* graphic = _element->Get<Graphic>()) graphic->Color = Blended(recolor, _color, time);
}

// Components

UITween_ActionExecution& UITween_ActionPlayer::Execution() {
  return _execution ? *_execution : _execution.emplace(GetObject());
}

void UITween_ActionPlayer::ValuesSet() {
  // PlayActionByName does nothing for an unknown name, so a wrong one has to be found here.
  for (const auto& [name, where] : std::exchange(_needed, {}))
    if (std::ranges::count(Actions, name, &UITween_Action::Name) == 0)
      throw ContentError("Actions: expected one with the Name \"" + name + "\", which " + where + " calls");
}

void UITween_ActionPlayer::Play(UITween_Action& action) {
  // The rest is shared, so this also changes where the element's other actions start from.
  if (action.NewRestTransform) Execution().NewRestTransform();
  action.Play();
}

void UITween_ActionPlayer::PlayActions() {
  for (UITween_Action& action : Actions) Play(action);
}
void UITween_ActionPlayer::PlayActionByName(const std::string& name) {
  for (UITween_Action& action : Actions)
    if (action.Name == name) Play(action);
}
void UITween_ActionPlayer::PlayActionByID(size_t index) {
  if (UITween_Action* action = Find(index)) Play(*action);
}
void UITween_ActionPlayer::StopActions() {
  for (UITween_Action& action : Actions) action.Stop();
}
void UITween_ActionPlayer::StopActionByName(const std::string& name) {
  for (UITween_Action& action : Actions)
    if (action.Name == name) action.Stop();
}
void UITween_ActionPlayer::StopActionByID(size_t index) {
  if (UITween_Action* action = Find(index)) action->Stop();
}
UITween_Action* UITween_ActionPlayer::Find(size_t index) {
  if (index < Actions.size()) return &Actions[index];
  LogWarning("\"" + GetObject().Name + "\" has no action " + std::to_string(index) + " to play or stop");
  return nullptr;
}

void UITween_ActionPlayer::OnFrame() {
  // If two playing actions change the same property, the later one in the list wins.
  for (UITween_Action& action : Actions) Execution().UpdateAction(action);
}

// Actions that Awake and OnEnable played before this don't advance until the execution exists.
void UITween_OnEvent::Start() {
  _execution.emplace(GetObject());
  Play(_onStart);
}
void UITween_OnEvent::OnFrame() {
  if (!_execution) return;
  for (UITween_Action* action : {&_onEnable, &_onAwake, &_onStart}) _execution->UpdateAction(*action);
}

void UITween_Button::Start() {
  // Done before the execution is made, so that the position it remembers belongs to the centered
  // pivot.
  if (auto* rect = Get<RectTransform>()) rect->CenterPivot();
  _execution.emplace(GetObject());
}
void UITween_Button::OnFrame() {
  if (!_execution) return;
  for (UITween_Action* action : {&_pointerDown, &_pointerUp, &_pointerEnter, &_pointerExit})
    _execution->UpdateAction(*action);
}

}  // namespace Skelder
