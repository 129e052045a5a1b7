#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

// A sticker that appears, stays for a moment and then destroys its object.
class StickerView final : public BoundComponent {
public:
  void ShowSticker(const std::string& stickerSprite);

protected:
  void Bind(Elements& elements) override { elements.Find("Sticker", _sticker); }

private:
  Ref<Image> _sticker;
  float _initScale = 0, _finalScale = 1;
  Sequence _showAnimation;

public:
  static constexpr auto Fields =
      FieldList(Field("InitScale", &StickerView::_initScale), Field("FinalScale", &StickerView::_finalScale));
};

}  // namespace Skelder
