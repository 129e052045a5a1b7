#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>

namespace Skelder {

// What an event tells beside its name.
using ParameterValue = std::variant<std::monostate, std::string, int64_t, double, bool>;
using EventParameters = std::map<std::string, ParameterValue>;

// As texts, the form that the platform's own modules take. Parameters without a name or a text are left out.
std::map<std::string, std::string> HashMapFromDictionary(const EventParameters& parameters);

}  // namespace Skelder
