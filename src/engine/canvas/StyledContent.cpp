#include "engine/canvas/StyledContent.h"

#include <algorithm>

namespace Skelder {

StyledContent::StyledContent(IContent& content) : _content(content) {
  constexpr const char* File = "style/tokens.json";
  auto text = content.Read(File);
  if (!text) return;
  JsonDocument::Parse(*text, File).Root().ForEachMember([&](const std::string& name, const JsonValue& value) {
    _tokens[name] = value.Dump();
  });
  // A name can refer to another one. This can't be repeated more often than there are names.
  for (size_t round = 0; round < _tokens.size(); round++) {
    bool changed = false;
    for (auto& [name, value] : _tokens)
      if (value.starts_with("\"@")) {
        value = Text(value.substr(2, value.size() - 3));
        changed = true;
      }
    if (!changed) break;
  }
}

const std::string& StyledContent::Text(const std::string& token) const {
  auto found = _tokens.find(token);
  if (found == _tokens.end()) throw ContentError("style/tokens.json: there is no \"" + token + "\"");
  return found->second;
}

std::optional<std::string> StyledContent::Read(const std::string& path) {
  auto text = _content.Read(path);
  if (!text || !path.ends_with(".json")) return text;
  for (size_t at = text->find("\"@"); at != std::string::npos; at = text->find("\"@", at)) {
    size_t end = text->find('"', at + 2);
    if (end == std::string::npos) break;
    std::string token = text->substr(at + 2, end - at - 2);
    if (!_tokens.contains(token)) {
      auto line = std::count(text->begin(), text->begin() + static_cast<ptrdiff_t>(at), '\n') + 1;
      throw ContentError(path + ": line " + std::to_string(line) + ": \"@" + token +
                         "\" is not in style/tokens.json");
    }
    const std::string& value = Text(token);
    text->replace(at, end + 1 - at, value);
    at += value.size();
  }
  return text;
}

}  // namespace Skelder
