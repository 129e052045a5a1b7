#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

namespace Skelder {

// The files that operators edit while the server runs: settings in "config.json", texts in
// "Localization/en-US.json" and its siblings. A file with a mistake is told in the log, and the last one
// without stays in force, also after a restart.
class ServedFiles {
public:
  // Makes the folder when it is missing, with settings that change nothing.
  explicit ServedFiles(std::string folder);

  // Takes in what has changed since the last call. Any thread.
  void Refresh();

  // None as long as there has been no file without a mistake.
  std::optional<nlohmann::json> Settings() const;
  struct Table {
    std::string Version, Text;
  };
  std::optional<Table> Texts(const std::string& language) const;

private:
  struct File {
    std::string Stamp;    // of the file as it was read last
    std::string Content;  // as it is served; empty when nothing is
  };
  void Refresh(const std::string& path, const std::function<std::string(const std::string&)>& check);
  std::string ServedCopy(const std::string& path) const;

  const std::string _folder;
  std::map<std::string, std::map<std::string, std::string>> _gameTexts;  // the game's own, by the file's path
  mutable std::mutex _lock;
  std::map<std::string, File> _files;
};

}  // namespace Skelder
