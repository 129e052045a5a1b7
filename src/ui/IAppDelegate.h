#pragma once

#include <string>

namespace Skelder {

// Screens ask these things of the app itself.
class IAppDelegate {
public:
  virtual ~IAppDelegate() = default;
  // Everything anew from the loading screen on, with the account that is stored by then. Begins with the next
  // frame.
  virtual void RestartGame() = 0;
  virtual void ExitGame() = 0;
  // At most so many frames a second, from now on.
  virtual void SetFrameRate(int framesPerSecond) = 0;
  // Beside the game, in the device's browser or store.
  virtual void OpenPage(const std::string& address) = 0;
};

}  // namespace Skelder
