#pragma once

#include <string>

namespace Skelder {

// What screens can ask of the app.
class IAppDelegate {
public:
  virtual ~IAppDelegate() = default;
  // Restarts the game from the loading screen, with the account that is stored at that time. Happens in the
  // next frame.
  virtual void RestartGame() = 0;
  virtual void ExitGame() = 0;
  // Sets the highest number of frames per second.
  virtual void SetFrameRate(int framesPerSecond) = 0;
  // Opens a page in the device's browser or store.
  virtual void OpenPage(const std::string& address) = 0;
};

}  // namespace Skelder
