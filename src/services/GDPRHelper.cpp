#include "services/GDPRHelper.h"

namespace Skelder::Vorn {

GDPRHelper::GDPRHelper(PlatformLibraries& libraries) : _libraries(libraries) {
  _messages = libraries.Listen(
      Receiver, [this](const std::string& method, const std::string& text) { OnMessage(method, text); });
  libraries.Call(AndroidGDPRHelper, "Init", CurrentActivity());
}

bool GDPRHelper::ShouldAskForConsent() const {
  return _libraries.Call<bool>(AndroidGDPRHelper, "shouldAskForConsent");
}
void GDPRHelper::GrantConsent() const {
  _libraries.Call(AndroidGDPRHelper, "grantConsent");
}

void GDPRHelper::OnMessage(const std::string& method, const std::string& text) const {
  if (method == "onConsentResolved") return OnConsentResolvedAction(GDPRConsentStatus(std::stoi(text)));
  if (method == "onShouldAskForConsentUpdated") return OnShouldAskForConsentUpdatedAction(ToFlag(text));
  throw std::invalid_argument("The consent library sends an unknown message " + method);
}

}  // namespace Skelder::Vorn
