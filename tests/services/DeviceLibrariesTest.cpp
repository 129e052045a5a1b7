#include <gtest/gtest.h>

#include "services/DesktopConsent.h"
#include "services/DeviceInfoRetriever.h"
#include "services/GDPRHelper.h"

namespace Skelder {
namespace {

struct DeviceIn final : DeviceInfoRetriever {
  explicit DeviceIn(std::string region) : Region(std::move(region)) {}
  std::string GetRegionCode() override { return Region; }
  std::string Region;
};

TEST(Consent, IsAskedForOnceWhereTheLawWantsIt) {
  for (const auto& [region, isAsked] :
       {std::pair("DE", true), {"GB", true}, {"CH", true}, {"NO", true}, {"BR", false}, {"", false}}) {
    World game;
    Preferences stored;
    PlatformLibraries libraries;
    game.AddServiceAs<DeviceInfoRetriever, DeviceIn>(region);
    AddDesktopConsent(game, stored, libraries);
    Vorn::GDPRHelper consent(libraries);
    EXPECT_EQ(consent.ShouldAskForConsent(), isAsked) << region;

    auto status = Vorn::GDPRConsentStatus::ConsentUnknown;
    bool isStillAsked = true;
    const Connection hears[] = {
        consent.OnConsentResolvedAction.Connect([&](auto resolved) { status = resolved; }),
        consent.OnShouldAskForConsentUpdatedAction.Connect([&](bool isAsked) { isStillAsked = isAsked; })};
    consent.GrantConsent();
    EXPECT_EQ(status, Vorn::GDPRConsentStatus::ConsentGranted);
    EXPECT_FALSE(isStillAsked);
    EXPECT_FALSE(consent.ShouldAskForConsent());
  }
}

}  // namespace
}  // namespace Skelder
