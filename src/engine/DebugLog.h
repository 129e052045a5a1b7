#pragma once

#include <string>
#include <string_view>

namespace Skelder {

// Logs details for developers, such as why an input was refused or how the damage of a hit was calculated. It
// only writes if SKELDER_LOG is "debug" or a test has switched it on. Check IsDebugLogged() before you create
// a long text.
void LogDebug(std::string_view text);
bool IsDebugLogged();
void SetDebugLogged(bool isLogged);

// True if the log follows this object. This is so if its name contains the text in SKELDER_LOG_OBJECT, or the
// one that a test has set. The log then shows the values from its template when it is created, and its
// networked values whenever they change.
bool IsObjectLogged(std::string_view name);
void SetLoggedObject(std::string partOfName);  // "" follows no object.

}  // namespace Skelder
