#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

// A sticker that pops up, stays for a moment and goes with its object.
class StickerView final : public Component {
public:
  void ShowSticker(const std::string& stickerSprite);

private:
  float _initScale = 0, _finalScale = 1;
  Sequence _showAnimation;

public:
  static constexpr auto Fields =
      FieldList(Field("InitScale", &StickerView::_initScale), Field("FinalScale", &StickerView::_finalScale));
};

}  // namespace Skelder
