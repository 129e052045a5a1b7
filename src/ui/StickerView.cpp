#include "ui/StickerView.h"

#include "engine/World.h"

namespace Skelder {

void StickerView::ShowSticker(const std::string& stickerSprite) {
  SceneObject& object = GetObject();
  auto to = [&](float scale) { return ScaleTo(object, {scale, scale, scale}, 0.3); };
  _sticker->Sprite = stickerSprite;
  object.SetLocalScale({0, 0, 0});
  _showAnimation.Kill();
  _showAnimation = NewSequence(object);
  _showAnimation.Append(to(_finalScale).SetEase(Ease::OutBack))
      .AppendInterval(1.5)
      .Append(to(_initScale).SetEase(Ease::InBack))
      .AppendCallback([&object] { object.GetWorld().Destroy(&object); });
}

}  // namespace Skelder
