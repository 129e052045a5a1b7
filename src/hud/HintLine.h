#pragma once

#include <string>

#include "engine/Tween.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// One line of text below the player: how to play, or why a press does nothing.
class HintLine final : public Component {
public:
  // For a moment, in place of what the line says otherwise.
  void Show(const std::string& text);
  // Until the next one; "" for none.
  void SetLasting(const std::string& text);

private:
  void Say(const std::string& text);

  std::string _lasting;
  Tween _passing;
};

}  // namespace Skelder
