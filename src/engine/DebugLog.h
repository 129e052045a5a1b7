#pragma once

#include <string>
#include <string_view>

namespace Skelder {

// Logs details for developers: why an input was refused, how a blow became its damage. It writes only when
// SKELDER_LOG is "debug", or once a test has asked for it. Ask IsDebugLogged() before building a long text.
void LogDebug(std::string_view text);
bool IsDebugLogged();
void SetDebugLogged(bool isLogged);

// Whether the log follows this object: SKELDER_LOG_OBJECT holds a part of its name, or a test has named it.
// Its template's values are then written when it is made, its networked values whenever they change.
bool IsObjectLogged(std::string_view name);
void SetLoggedObject(std::string partOfName);  // "" for none

}  // namespace Skelder
