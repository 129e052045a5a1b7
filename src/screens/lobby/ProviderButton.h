#pragma once

#include <functional>
#include <string>

#include "ui/Buttons.h"

namespace Skelder {

// The button to log in to a social network, or to log out. Its object is created from "ui/GlobalButton".
class ProviderButton final : public BoundComponent {
public:
  using ClickAction = std::function<void(bool logged, GlobalButton& button)>;
  // Without `clickAction`, the present action stays.
  void Setup(const std::string& providerName, bool logged, ClickAction clickAction = {});

protected:
  void Bind(Elements&) override {}

private:
  bool _logged = false;
  ClickAction _clickAction;
  Connection _click;
};

}  // namespace Skelder
