#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

namespace Skelder {

// The files that operators edit while the server runs: settings in "config.json", texts in
// "Localization/en-US.json" and its siblings. A mistake in a file is logged, and the last correct version
// stays in force, also after a restart.
class ServedFiles {
public:
  // Creates the folder if it is missing, with settings that change nothing.
  explicit ServedFiles(std::string folder);

  // Reads the files that have changed since the last call. Can be called on any thread.
  void Refresh();

  // Nothing until there has been a file without a mistake.
  std::optional<nlohmann::json> Settings() const;
  struct Table {
    std::string Version, Text;
  };
  std::optional<Table> Texts(const std::string& language) const;

private:
  struct File {
    std::string Stamp;    // of the file when it was last read
    std::string Content;  // the content that players get; empty if there is none
  };
  void Refresh(const std::string& path, const std::function<std::string(const std::string&)>& check);
  std::string ServedCopy(const std::string& path) const;

  const std::string _folder;
  // The game's own texts, by the path of their file
  std::map<std::string, std::map<std::string, std::string>> _gameTexts;
  mutable std::mutex _lock;
  std::map<std::string, File> _files;
};

}  // namespace Skelder
