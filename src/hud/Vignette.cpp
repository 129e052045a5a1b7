#include "hud/Vignette.h"

#include <algorithm>

#include "engine/CodeNeeds.h"
#include "engine/canvas/Canvas.h"

namespace Skelder {

DamageTint DamageTint::Of(float damage, float maxHealth) {
  const float half = std::max(1.f, maxHealth / 2), rest = (half - damage) / half;
  return {.Alpha = std::clamp(damage / half, 0.5f, 1.f),
          .InnerCircle = std::clamp(rest * 5 + 4, 4.f, 9.f),
          .OuterCircle = std::clamp(rest * 7 + 9, 9.f, 16.f),
          .FadeSeconds = std::clamp(damage / half * 3, 0.5f, 3.f)};
}

const Needs<Vignette, Surround> needs;

void Vignette::FocusSelf(Color color, float innerCircle, float outerCircle) {
  const auto* rect = Get<RectTransform>();
  Focus(rect->At({0.5f, 0.5f}), color, innerCircle, outerCircle);
}

void Vignette::Focus(Vec3 position, Color color, float innerCircle, float outerCircle) {
  auto* shade = Get<Surround>();
  const Area area = Get<RectTransform>()->Rect();
  const Vec3 center = GetObject().ToLocal(position);
  constexpr float toTheCorners = 15;
  const float units = area.Size().Length() / 2 / toTheCorners;
  shade->Color = color;
  shade->Center = Vec2{center.x, center.y} - area.Center();
  shade->Radius = innerCircle * units;
  shade->FullRadius = outerCircle * units;
}

void Vignette::Show(const DamageTint& tint) {
  _shown = tint;
  FocusSelf({1, 0, 0, tint.Alpha}, tint.InnerCircle, tint.OuterCircle);
}

void Vignette::ShowDamage(float damage, float maxHealth) {
  _hit.Kill();
  auto to = [this](const DamageTint& from, const DamageTint& target, double seconds) {
    return NewTween(GetObject(), seconds, [=, this](float t) {
      Show({.Alpha = Lerp(from.Alpha, target.Alpha, t),
            .InnerCircle = Lerp(from.InnerCircle, target.InnerCircle, t),
            .OuterCircle = Lerp(from.OuterCircle, target.OuterCircle, t)});
    });
  };
  const DamageTint peak = DamageTint::Of(damage, maxHealth);
  _hit = NewSequence(GetObject());
  _hit.Append(to(_shown, peak, 0.1).SetEase(Ease::OutSine))
      .Append(to(peak, {}, peak.FadeSeconds).SetEase(Ease::InSine));
}

}  // namespace Skelder
