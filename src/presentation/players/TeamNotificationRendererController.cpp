#include "presentation/players/TeamNotificationRendererController.h"

#include "engine/Tween.h"
#include "match/TeamNotificationController.h"

namespace Skelder {

void TeamNotificationRendererController::Start() {
  auto* notification = GetObject().GetInParents<TeamNotificationController>();
  if (!notification) return;
  if (const auto look = TeamMarkLook::Of(notification->Type(), _pictures)) {
    _ground->Color = _arrow->Color = look->Color;
    _icon->Picture = look->Picture;
    _icon->Refresh();
  }
  constexpr double in = 0.2;
  Fade(*_ground, 0.5f);
  Fade(*_arrow, 1);
  Fade(*_icon, 1);
  constexpr float above = 3, afloat = 1;
  _ping->SetLocalPosition({0, above, 0});
  NewSequence(*_ping)
      .Append(MoveLocalTo(*_ping, {}, in).SetEase(Ease::OutBounce))
      .Append(MoveLocalTo(*_ping, {0, afloat, 0}, Seconds - in).SetEase(Ease::InSine));
}

void TeamNotificationRendererController::Fade(SpriteRenderer& sprite, float opacity) {
  constexpr double in = 0.2;
  sprite.SetColor(sprite.Color.WithAlpha(0));
  auto to = [&sprite](float a, float b, double seconds, Ease ease) {
    return TweenValue<float>(sprite.GetObject(), a, b, seconds,
                             [&sprite](float alpha) { sprite.SetColor(sprite.Color.WithAlpha(alpha)); })
        .SetEase(ease);
  };
  NewSequence(sprite.GetObject())
      .Append(to(0, opacity, in, Ease::OutExpo))
      .Append(to(opacity, 0, Seconds - in, Ease::InSine));
}

}  // namespace Skelder
