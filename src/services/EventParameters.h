#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>

namespace Skelder {

// The values that travel with an analytics event.
using ParameterValue = std::variant<std::monostate, std::string, int64_t, double, bool>;
using EventParameters = std::map<std::string, ParameterValue>;

// As texts, the form that the platform's own modules take. Parameters without a name or a text are left out.
std::map<std::string, std::string> HashMapFromDictionary(const EventParameters& parameters);

}  // namespace Skelder
