#pragma once

#include <array>

#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"
#include "hud/KeyControls.h"

namespace Skelder {

// "objects/ui/HoldDeviceLikeThisView.json": where the hands belong, on the glass or on keys and mouse.
class HoldDeviceLikeThisView final : public BoundComponent {
public:
  void Show(bool isSteeredByTouch) {
    _touch->SetActive(isSteeredByTouch);
    _keys->SetActive(!isSteeredByTouch);
    for (size_t i = 0; i < Keys.size(); i++) _letters[i]->Value = NameOfKey(GetWorld(), Keys[i].second);
  }

protected:
  void Bind(Elements& elements) override {
    elements.Find("Touch", _touch);
    elements.Find("Keys", _keys);
    for (size_t i = 0; i < Keys.size(); i++) elements.Find(Keys[i].first, _letters[i]);
  }

private:
  // The texts on the keys, and the places of these keys. Other keyboards have other letters there.
  static constexpr std::array<std::pair<std::string_view, Key>, 4> Keys{
      {{"W", Key::W}, {"A", Key::A}, {"S", Key::S}, {"D", Key::D}}};
  Ref<SceneObject> _touch, _keys;
  std::array<Ref<Text>, Keys.size()> _letters;
};

}  // namespace Skelder
