#include "engine/view/Browser.h"

#include <SDL.h>

namespace Skelder {

bool OpenInBrowser(const std::string& address) {
  return SDL_OpenURL(address.c_str()) == 0;
}

}  // namespace Skelder
