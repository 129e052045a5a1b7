#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>

namespace Skelder {

// The values that travel with an analytics event.
using ParameterValue = std::variant<std::monostate, std::string, int64_t, double, bool>;
using EventParameters = std::map<std::string, ParameterValue>;

// "True", "12", "59.9": real numbers are written with up to seven digits.
std::string ToText(const ParameterValue& value);

// The parameters as texts, which the platform's own modules expect. Parameters without a name or a text are
// left out.
std::map<std::string, std::string> HashMapFromDictionary(const EventParameters& parameters);

}  // namespace Skelder
