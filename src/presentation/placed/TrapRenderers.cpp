#include "presentation/placed/TrapRenderers.h"

#include "characters/MovementRules.h"
#include "presentation/PassingEffect.h"
#include "presentation/ShaderConstants.h"

namespace Skelder {

namespace {
constexpr float ClosedDegrees = 58;  // leaves room for a body between the jaws
}

void TrapRenderer::ValuesSet() {
  for (const char* jaw : {"RightJaw", "LeftJaw"})
    if (_base && _base->GetModel() && _base->GetModel()->JointIndex(jaw) < 0)
      throw ContentError("expected a Base whose model has a joint " + std::string(jaw));
}

void TrapRenderer::TurnJaws(float from, float to, double seconds, Ease ease) {
  auto turn = [this](float degrees) {
    _degrees = degrees;
    _base->Joint("RightJaw")->SetLocalRotation(Quat::Euler({0, 0, degrees}));
    _base->Joint("LeftJaw")->SetLocalRotation(Quat::Euler({0, 0, -degrees}));
  };
  _turning.Kill();
  _turning = TweenValue<float>(GetObject(), from, to, seconds, turn).SetEase(ease);
  turn(from);
}

void TrapRenderer::OpenTrapAnimated() {
  TurnJaws(ClosedDegrees, 0, 1, Ease::OutSine);
}

void TrapRenderer::CloseTrapAnimated(Vec3 position) {
  constexpr double seconds = 0.1;
  _circle->GetObject().SetActive(false);
  // The jaws close from both sides of the direction to the player.
  const Vec3 way = position - GetObject().Position();
  if (way.x != 0 || way.z != 0)
    TurnLocalTo(_base->GetObject(), {0, YawOf(ToVector2(way)) - 90, 0}, seconds).SetEase(Ease::InSine);
  MoveTo(GetObject(), position, seconds).SetEase(Ease::InSine);
  TurnJaws(_degrees, ClosedDegrees, seconds, Ease::InSine);
}

void EggLandmineRenderer::SetColor(bool isAlly) {
  const Color side = isAlly ? Color{0, 0, 1, 1} : Color{1, 0, 0, 1};
  constexpr float share = 0.5f;
  GetObject().EachInChildren<Renderer>([&](Renderer& shell) {
    shell.Own.Set(ShaderConstants::OutlineColor, side);
    shell.Own.Set(ShaderConstants::SilhouetteEffect, side.WithAlpha(share));
  });
}

void EggLandmineRenderer::SetOpacity(float opacity) {
  GetObject().EachInChildren<Renderer>([&](Renderer& shell) {
    shell.SetEnabled(opacity > 0);
    shell.Opacity = opacity;
  });
}

void EggLandmineRenderer::Explode() {
  ShowPassingEffect(GetWorld(), _explosionEffect, GetObject().Position());
}

void EggLandmineRenderer::ScaleDownTween() {
  ScaleTo(GetObject(), {}, _scaleDownDurationInSeconds);
}

}  // namespace Skelder
