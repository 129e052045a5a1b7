#pragma once

#include <map>

#include "engine/Template.h"

namespace Skelder {

// Replaces the names of the style in the content's JSON files. "@sun" becomes the value of "sun" in
// "style/tokens.json", which can be any JSON value, such as a colour.
class StyledContent final : public IContent {
public:
  explicit StyledContent(IContent& content);

  // Throws ContentError if the style doesn't have a name.
  std::optional<std::string> Read(const std::string& path) override;
  std::vector<std::string> List(const std::string& folder) override { return _content.List(folder); }
  void OnName(const NamedThing& name) override { _content.OnName(name); }

  bool Has(const std::string& token) const { return _tokens.contains(token); }
  // Returns a value of the style for code that needs it: Get<Color>("sun").
  template <class T>
  T Get(const std::string& token) const {
    return LoadJson<T>(Text(token), "style/tokens.json: " + token);
  }

private:
  const std::string& Text(const std::string& token) const;
  IContent& _content;
  std::map<std::string, std::string> _tokens;
};

}  // namespace Skelder
