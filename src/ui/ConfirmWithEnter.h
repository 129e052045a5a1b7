#pragma once

#include <algorithm>
#include <string>

#include "engine/canvas/CanvasSystem.h"

namespace Skelder {

// Lets Enter press a button, such as "Ok" below a text field. The field also submits its text when the player
// taps elsewhere, which must not confirm it.
template <class StyledButton>
void ConfirmWithEnter(Signal<const std::string&>& submitted, StyledButton& button) {
  submitted.ConnectForever([&button](const std::string& text) {
    const auto isEnter = [](const KeyEvent& key) { return key.Down && key.Which == Key::Enter; };
    const WindowInput& input = button.GetWorld().template Service<CanvasSystem>().Window().Input();
    if (!text.empty() && button.Interactable() && std::ranges::any_of(input.Keys, isEnter))
      button.OnButtonClicked();
  });
}

}  // namespace Skelder
