#pragma once

#include <string>

namespace Skelder {

// Opens an address in the device's browser. Returns false if there is none.
bool OpenInBrowser(const std::string& address);

}  // namespace Skelder
