#pragma once

#include "services/PlatformLibraries.h"

namespace Skelder::Vorn {

enum class GDPRConsentStatus : int32_t {
  ConsentUnknown = 0,
  ConsentNotApplicable = 1,
  ConsentGranted = 2,
  ConsentNotGranted = 3
};

// Whether the player has to agree that the game sends data about how it is played. Until then, nothing that
// could identify the player leaves the device. Each world has one.
class GDPRHelper {
public:
  static constexpr const char* AndroidGDPRHelper = "AndroidGDPRHelper";
  static constexpr const char* Receiver = "AndroidGDPRHelperBinding";

  explicit GDPRHelper(PlatformLibraries& libraries);

  bool ShouldAskForConsent() const;
  void GrantConsent() const;

  Signal<GDPRConsentStatus> OnConsentResolvedAction;
  Signal<bool> OnShouldAskForConsentUpdatedAction;

private:
  void OnMessage(const std::string& method, const std::string& text) const;

  PlatformLibraries& _libraries;
  Connection _messages;
};

}  // namespace Skelder::Vorn
