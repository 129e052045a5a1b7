#pragma once

#include <map>

#include "engine/Template.h"

namespace Skelder {

// The content with the names of the style put in: wherever a JSON file says "@sun", it reads what "sun" is in
// "style/tokens.json": a colour, a number, a name, anything JSON.
class StyledContent final : public IContent {
public:
  explicit StyledContent(IContent& content);

  // Throws ContentError for a name that the style doesn't have.
  std::optional<std::string> Read(const std::string& path) override;
  std::vector<std::string> List(const std::string& folder) override { return _content.List(folder); }

  bool Has(const std::string& token) const { return _tokens.contains(token); }
  // As the style gives it, for what code colours: Get<Color>("sun").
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
