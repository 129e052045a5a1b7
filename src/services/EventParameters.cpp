#include "services/EventParameters.h"

#include <charconv>

namespace Skelder {

namespace {

struct TextOf {
  std::string operator()(std::monostate) const { return ""; }
  std::string operator()(const std::string& value) const { return value; }
  std::string operator()(bool value) const { return value ? "True" : "False"; }
  std::string operator()(int64_t number) const { return std::to_string(number); }
  std::string operator()(double number) const {
    constexpr int digits = 7;
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, number, std::chars_format::general, digits).ptr};
  }
};

}  // namespace

std::string ToText(const ParameterValue& value) {
  return std::visit(TextOf(), value);
}

std::map<std::string, std::string> HashMapFromDictionary(const EventParameters& parameters) {
  std::map<std::string, std::string> texts;
  for (const auto& [name, value] : parameters) {
    std::string text = ToText(value);
    if (!name.empty() && !text.empty()) texts[name] = std::move(text);
  }
  return texts;
}

}  // namespace Skelder
