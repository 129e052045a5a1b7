#include "screens/lobby/ProviderButton.h"

#include "ui/LocalizedText.h"

namespace Skelder {

void ProviderButton::Setup(const std::string& providerName, bool logged, ClickAction clickAction) {
  _logged = logged;
  if (clickAction) _clickAction = std::move(clickAction);
  auto& button = *Get<GlobalButton>();
  button.SetText(Localized(GetWorld(), logged ? "logout_to_provider" : "login_to_provider", {providerName}));
  _click = button.OnClick().Connect([this] {
    if (const ClickAction action = _clickAction) action(_logged, *Get<GlobalButton>());
  });
}

}  // namespace Skelder
