#pragma once

#include <functional>
#include <string>

#include "ui/Buttons.h"

namespace Skelder {

// The login or logout button of one social network. Its object is made from "ui/GlobalButton".
class ProviderButton final : public BoundComponent {
public:
  using ClickAction = std::function<void(bool logged, GlobalButton& button)>;
  // Without an action the one before stays.
  void Setup(const std::string& providerName, bool logged, ClickAction clickAction = {});

protected:
  void Bind(Elements&) override {}

private:
  bool _logged = false;
  ClickAction _clickAction;
  Connection _click;
};

}  // namespace Skelder
