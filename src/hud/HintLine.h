#pragma once

#include <string>

#include "engine/Tween.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// A line of text below the player, with a hint or the reason why a press did nothing.
class HintLine final : public BoundComponent {
public:
  // Shows a text for a moment in place of the lasting one.
  void Show(const std::string& text);
  // Shows a text until it is replaced. "" removes it.
  void SetLasting(const std::string& text);

protected:
  void Bind(Elements& elements) override { elements.Find("Text", _text); }

private:
  void Say(const std::string& text);

  Ref<Text> _text;
  std::string _lasting;
  Tween _passing;
};

}  // namespace Skelder
