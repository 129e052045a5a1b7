#pragma once

#include <any>
#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>

#include "core/GameConfig.h"
#include "metagame/MetagameClientFactory.h"
#include "metagame/MetagameDataCollection.h"
#include "metagame/TeamController.h"
#include "ui/IAppDelegate.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

class Matches;
class Popups;

// What all screens of one run of the game share.
struct SharedObjects {
  IAppDelegate& App;
  SceneWireframe& Wireframe;
  IBasicViewControllerFactory& BasicScreens;
  TemplateLibrary& Templates;
  const MetagameClientFactory& Clients;  // with the caches and the backend's configuration
  std::shared_ptr<Skelder::GameConfig> GameConfig;
  MetagameDataCollection Data;
  TeamController& Team;
  IAnalytics& Analytics;
  Skelder::Popups& Popups;    // screens/Popups.h: what appears unasked
  Skelder::Matches& Matches;  // screens/Matches.h: begins matches
};

// Names a screen, so that others can open it without knowing its controller. They get it as a `Made` and hand
// over `Args`. Each screen declares its name beside its controller.
template <class Made, class... Args>
struct ScreenName {
  const char* Name;
};

// Makes screens and popups. Those that are needed before the backend has answered come from the
// BasicViewControllerFactory instead. It knows none of them: each is added under its name.
class ViewControllerFactory {
public:
  explicit ViewControllerFactory(SharedObjects shared) : Shared(std::move(shared)) {}
  ViewControllerFactory(const ViewControllerFactory&) = delete;

  const SharedObjects Shared;

  // Replaces what has been added under the same name.
  template <class Made, class... Args>
  void Add(ScreenName<Made, Args...> screen,
           std::type_identity_t<std::function<std::shared_ptr<Made>(Args...)>> build) {
    _screens[screen.Name] = std::move(build);
  }
  // For a controller that is constructed from this factory and what the caller hands over.
  template <class Controller, class Made, class... Args>
  void Add(ScreenName<Made, Args...> screen) {
    Add(screen, [this](Args... args) { return std::make_shared<Controller>(*this, std::move(args)...); });
  }

  template <class Made, class... Args>
  bool Has(ScreenName<Made, Args...> screen) const {
    return _screens.contains(screen.Name);
  }

  // A new one each time. Throws std::logic_error when there is no screen of that name.
  template <class Made, class... Args>
  std::shared_ptr<Made> Create(ScreenName<Made, Args...> screen, std::type_identity_t<Args>... args) const {
    auto found = _screens.find(screen.Name);
    if (found == _screens.end())
      throw std::logic_error(std::string("no screen has been added as \"") + screen.Name + "\"");
    return std::any_cast<const std::function<std::shared_ptr<Made>(Args...)>&>(found->second)(
        std::move(args)...);
  }
  // The same, in place of the screen that is shown. A missing screen is only logged, here and below: a tap
  // then does nothing.
  template <class Made, class... Args>
  void Open(ScreenName<Made, Args...> screen, std::type_identity_t<Args>... args) const {
    if (IsThere(screen.Name)) Shared.Wireframe.PresentViewController(Create(screen, std::move(args)...));
  }
  // The same, as the one child of the screen or popup `below`.
  template <class Made, class... Args>
  void OpenOver(IViewController& below, ScreenName<Made, Args...> screen,
                std::type_identity_t<Args>... args) const {
    if (IsThere(screen.Name)) below.PresentViewController(Create(screen, std::move(args)...));
  }

  ViewTemplate View(const std::string& name) const { return {&Shared.Templates, "ui/" + name}; }

  // A notice that only its close button ends. Not presented yet.
  std::shared_ptr<IGenericPopupViewController> CreateAutoDestroyablePopupViewController(
      const std::string& title, const std::string& message, std::function<void()> onClose = {}) const;

private:
  bool IsThere(const char* screen) const;

  std::map<std::string, std::any> _screens;
};

}  // namespace Skelder
