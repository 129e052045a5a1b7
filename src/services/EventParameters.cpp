#include "services/EventParameters.h"

#include <charconv>

namespace Skelder {

namespace {

struct ToText {
  std::string operator()(std::monostate) const { return ""; }
  std::string operator()(const std::string& value) const { return value; }
  std::string operator()(bool value) const { return value ? "True" : "False"; }
  std::string operator()(auto number) const {
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, number).ptr};
  }
};

}  // namespace

std::map<std::string, std::string> HashMapFromDictionary(const EventParameters& parameters) {
  std::map<std::string, std::string> texts;
  for (const auto& [name, value] : parameters) {
    std::string text = std::visit(ToText(), value);
    if (!name.empty() && !text.empty()) texts[name] = std::move(text);
  }
  return texts;
}

}  // namespace Skelder
