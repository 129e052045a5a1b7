#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Skelder {

std::optional<std::string> ReadWholeFile(const std::string& path);

enum class FileReaders { Everyone, OnlyItsUser };
// Writes aside and renames, so that no one ever finds half a file. Throws std::runtime_error.
void WriteWholeFile(const std::string& path, std::string_view content,
                    FileReaders readers = FileReaders::Everyone);

}  // namespace Skelder
