#pragma once

#include <string>
#include <vector>

#include "engine/Template.h"

namespace Skelder {

// Content from packed files and folders. If several sources have a file with the same path, the last source
// counts. Sources stay open until the process ends: a packed file that is replaced meanwhile is still read as
// it was.
class Bundle final : public IContent {
public:
  // Throws ContentError if a source is missing, or is neither a folder nor a packed file.
  explicit Bundle(const std::vector<std::string>& sources);

  std::optional<std::string> Read(const std::string& path) override;
  std::vector<std::string> List(const std::string& folder) override;

private:
  std::vector<std::string> _mounts;  // the last source comes first
};

}  // namespace Skelder
