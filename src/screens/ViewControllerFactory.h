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
  const MetagameClientFactory& Clients;  // also has the caches and the backend's configuration
  std::shared_ptr<Skelder::GameConfig> GameConfig;
  MetagameDataCollection Data;
  TeamController& Team;
  IAnalytics& Analytics;
  Skelder::Popups& Popups;    // shows popups that the player hasn't opened (screens/Popups.h)
  Skelder::Matches& Matches;  // starts matches (screens/Matches.h)
};

// The name of a screen. With it, others can open the screen without including its controller. They pass
// `Args` and receive a `Made`.
template <class Made, class... Args>
struct ScreenName {
  const char* Name;
};

// Creates screens and popups by their names. The screens that are needed before the backend has answered come
// from the BasicViewControllerFactory instead.
class ViewControllerFactory {
public:
  explicit ViewControllerFactory(SharedObjects shared) : Shared(std::move(shared)) {}
  ViewControllerFactory(const ViewControllerFactory&) = delete;

  const SharedObjects Shared;

  // Replaces a screen with the same name.
  template <class Made, class... Args>
  void Add(ScreenName<Made, Args...> screen,
           std::type_identity_t<std::function<std::shared_ptr<Made>(Args...)>> build) {
    _screens[screen.Name] = std::move(build);
  }
  // For a controller whose constructor takes this factory and the arguments of the caller.
  template <class Controller, class Made, class... Args>
  void Add(ScreenName<Made, Args...> screen) {
    Add(screen, [this](Args... args) { return std::make_shared<Controller>(*this, std::move(args)...); });
  }

  template <class Made, class... Args>
  bool Has(ScreenName<Made, Args...> screen) const {
    return _screens.contains(screen.Name);
  }

  // Creates a new controller. Throws std::logic_error if there is no screen with this name.
  template <class Made, class... Args>
  std::shared_ptr<Made> Create(ScreenName<Made, Args...> screen, std::type_identity_t<Args>... args) const {
    auto found = _screens.find(screen.Name);
    if (found == _screens.end())
      throw std::logic_error(std::string("no screen has been added as \"") + screen.Name + "\"");
    return std::any_cast<const std::function<std::shared_ptr<Made>(Args...)>&>(found->second)(
        std::move(args)...);
  }
  // The same, and shows it in place of the present screen. If there is no such screen, this function and the
  // next one only log an error.
  template <class Made, class... Args>
  void Open(ScreenName<Made, Args...> screen, std::type_identity_t<Args>... args) const {
    if (IsThere(screen.Name)) Shared.Wireframe.PresentViewController(Create(screen, std::move(args)...));
  }
  // The same, but shows it above the screen or popup `below`.
  template <class Made, class... Args>
  void OpenOver(IViewController& below, ScreenName<Made, Args...> screen,
                std::type_identity_t<Args>... args) const {
    if (IsThere(screen.Name)) below.PresentViewController(Create(screen, std::move(args)...));
  }

  // For the constructors of controllers: ViewControllerOf(screens.View<"ui/ShopView">())
  template <ConstantText Name>
  ViewTemplate<Name> View() const {
    return {Shared.Templates};
  }

  // Creates a notice that only closes with its button. The caller must present it.
  std::shared_ptr<IGenericPopupViewController> CreateAutoDestroyablePopupViewController(
      const std::string& title, const std::string& message, std::function<void()> onClose = {}) const;

private:
  bool IsThere(const char* screen) const;

  std::map<std::string, std::any> _screens;
};

}  // namespace Skelder
