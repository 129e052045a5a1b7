#pragma once

#include <functional>
#include <string>
#include <variant>
#include <vector>

#include "core/DebugOptions.h"
#include "engine/view/Window.h"

namespace Skelder {

// One row of the debug panel. Rows of the same category follow one another.
struct DebugOption {
  struct Number {
    std::function<int32_t()> Get;
    std::function<void(int32_t)> Set;  // Keeps the value within the option's limits.
  };
  using Shown = std::function<std::string()>;
  using Switch = bool*;
  using Button = std::function<void()>;

  std::string Category, Name;
  std::variant<Shown, Switch, Number, Button> Kind;
};

// Returns everything that testers can read, change and press. The rows refer to the world's options and
// preferences.
std::vector<DebugOption> DebugOptionsTable(World& world, const IWindow& window);

}  // namespace Skelder
