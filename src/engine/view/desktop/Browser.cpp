#include "engine/view/Browser.h"

#include "engine/StartProgram.h"

namespace Skelder {

bool OpenInBrowser(const std::string& address) {
  return StartProgram({"xdg-open", address});
}

}  // namespace Skelder
