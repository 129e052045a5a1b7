#pragma once

#include <functional>
#include <string>

#include "engine/http/HttpClient.h"

namespace Skelder::FileUtils {

// The path as an address; one that already is one stays.
std::string AppendFileProtocol(const std::string& path);

// Reads without holding up the main thread. The error is empty when all went well.
void LoadAsync(HttpClient& http, const std::string& path,
               std::function<void(const std::string& text, const std::string& error)> completion);

}  // namespace Skelder::FileUtils
