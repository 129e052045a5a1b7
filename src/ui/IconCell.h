#pragma once

#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

// A picture on a plate, for rows of animals or items.
class IconCell final : public BoundComponent {
public:
  void SetIcon(const std::string& sprite) { _icon->Sprite = sprite; }
  // Only changes a template that has a plate.
  void SetPlate(Color color) {
    if (auto* plate = Get<Image>()) plate->Color = color;
  }

protected:
  void Bind(Elements& elements) override { elements.Find("Icon", _icon); }

private:
  Ref<Image> _icon;
};

}  // namespace Skelder
