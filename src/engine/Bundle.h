#pragma once

#include <string>
#include <vector>

#include "engine/Template.h"

namespace Skelder {

// Content from packed files and folders, each laid over those before it: where two have a file of the same
// path, the later one's counts. A source stays open until the process ends.
class Bundle final : public IContent {
public:
  // Throws ContentError for a source that is missing or is neither a folder nor a packed file.
  explicit Bundle(const std::vector<std::string>& sources);

  std::optional<std::string> Read(const std::string& path) override;
  std::vector<std::string> List(const std::string& folder) override;

private:
  std::vector<std::string> _mounts;  // the last source first
};

}  // namespace Skelder
