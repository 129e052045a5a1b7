#include "services/FileUtils.h"

namespace Skelder::FileUtils {

std::string AppendFileProtocol(const std::string& path) {
  return path.starts_with("file://") || path.starts_with("jar:") ? path : "file://" + path;
}

void LoadAsync(HttpClient& http, const std::string& path,
               std::function<void(const std::string&, const std::string&)> completion) {
  http.Get(AppendFileProtocol(path), [completion = std::move(completion)](const HttpAnswer& answer) {
    completion(answer.Body, answer.Error);
  });
}

}  // namespace Skelder::FileUtils
