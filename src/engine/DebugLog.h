#pragma once

#include <string_view>

namespace Skelder {

// What only developers ask for: why an input was refused, how a blow became its damage. It is written when
// SKELDER_LOG is "debug", or once a test has asked for it. Ask IsDebugLogged() before building a long text.
void LogDebug(std::string_view text);
bool IsDebugLogged();
void SetDebugLogged(bool isLogged);

}  // namespace Skelder
