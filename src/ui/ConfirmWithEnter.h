#pragma once

#include <string>

#include "engine/Signal.h"

namespace Skelder {

// Lets Enter press a button, such as "Ok" below a text field.
template <class StyledButton>
void ConfirmWithEnter(Signal<const std::string&>& submitted, StyledButton& button) {
  submitted.ConnectForever([&button](const std::string& text) {
    if (!text.empty() && button.Interactable()) button.OnButtonClicked();
  });
}

}  // namespace Skelder
