#pragma once

#include <string>

namespace Skelder {

// Shows a page in the program that the device has for its address. False without one.
bool OpenInBrowser(const std::string& address);

}  // namespace Skelder
