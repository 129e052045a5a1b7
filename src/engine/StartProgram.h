#pragma once

#include <optional>
#include <string>
#include <vector>

namespace Skelder {

// Starts another program, which continues when this one ends. It inherits no open files, because a lock on
// one of them would stay. Its standard error output goes to `log`, which is cleared first. Returns false and
// sets `errno` if there is no such program.
bool StartProgram(const std::vector<std::string>& command, const std::string& log = "/dev/null");

// Runs another program in the same way, and waits for its end. Returns its exit status, or -1 if a signal has
// ended it. Returns nothing and sets `errno` if there is no such program.
std::optional<int> RunProgram(const std::vector<std::string>& command);

}  // namespace Skelder
