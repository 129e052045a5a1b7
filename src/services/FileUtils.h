#pragma once

#include <functional>
#include <string>

#include "engine/http/HttpClient.h"

namespace Skelder::FileUtils {

// Turns a path into an address. An address stays as it is.
std::string AppendFileProtocol(const std::string& path);

// Reads the file without blocking the main thread. `error` is empty if that succeeds.
void LoadAsync(HttpClient& http, const std::string& path,
               std::function<void(const std::string& text, const std::string& error)> completion);

}  // namespace Skelder::FileUtils
