#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Skelder {

std::optional<std::string> ReadWholeFile(const std::string& path);

enum class FileReaders { Everyone, OnlyItsUser };
// Writes a temporary file and renames it, so that nobody ever reads half a file. Throws std::runtime_error.
void WriteWholeFile(const std::string& path, std::string_view content,
                    FileReaders readers = FileReaders::Everyone);

}  // namespace Skelder
