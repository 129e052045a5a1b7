#pragma once

namespace Skelder {

// Screens ask these things of the app itself.
class IAppDelegate {
public:
  virtual ~IAppDelegate() = default;
  // Everything anew from the loading screen on, with the account that is stored by then. Begins with the next
  // frame.
  virtual void RestartGame() = 0;
  virtual void ExitGame() = 0;
};

}  // namespace Skelder
