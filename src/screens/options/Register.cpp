#include "screens/Register.h"

#include "screens/Menus.h"
#include "screens/options/NameRequestViewController.h"
#include "screens/options/OptionsViewController.h"
#include "services/CustomerSupport.h"
#include "services/LocalizationManager.h"

namespace Skelder {

namespace {

// The desktop's version of the CustomerSupport library. It opens a web page. Without a page, the player sees
// the id by which support finds the account.
void AddDesktopSupport(const ViewControllerFactory& screens) {
  using Text = const std::string&;
  struct Help {
    std::string Page, PlayerId;
  };
  const auto help = std::make_shared<Help>();
  auto& libraries = screens.Shared.Clients.Game.Service<PlatformLibraries>();
  libraries.Add(Vorn::CustomerSupport::AndroidCustomerSupport, "Init",
                [help](CurrentActivity, Text page, Text, Text, Text playerId) {
                  *help = {page, playerId};
                });
  libraries.Add(Vorn::CustomerSupport::AndroidCustomerSupport, "ShowHelp",
                [help, &screens](CurrentActivity, Text) {
                  const SharedObjects& shared = screens.Shared;
                  if (!help->Page.empty()) return shared.App.OpenPage(help->Page + help->PlayerId);
                  const auto& texts = shared.Clients.Game.Service<LocalizationManager>();
                  shared.Wireframe.TopViewController()->PresentViewController(
                      screens.CreateAutoDestroyablePopupViewController(
                          "options_support", texts.GetLocalizedString("options_support_id", help->PlayerId)));
                });
}

}  // namespace

void AddOptionsComponents(ComponentRegistry& registry) {
  registry.Add<Option>();
  registry.Add<OptionToggle>();
  registry.Add<OptionsView>();
  registry.Add<NameRequestView>();
}

void AddOptionsScreens(ViewControllerFactory& screens) {
  screens.Add<OptionsViewController>(Options);
  screens.Add<NameRequestViewController>(NameRequest);
  AddDesktopSupport(screens);
}

}  // namespace Skelder
