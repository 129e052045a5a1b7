#pragma once

#include <string>
#include <vector>

namespace Skelder {

// Starts a program beside this one, and lets it go on when this one ends. It inherits no open files: a lock
// among them would stay held. What it says on standard error goes to the log, which begins anew. False, with
// `errno`, when there is no such program.
bool StartProgram(const std::vector<std::string>& command, const std::string& log = "/dev/null");

}  // namespace Skelder
