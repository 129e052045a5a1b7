#pragma once

#include <cstdlib>
#include <fcntl.h>
#include <signal.h>
#include <string>
#include <sys/prctl.h>
#include <unistd.h>

namespace Skelder {

// Gives this process a display if it has none. The display ends with the process. Returns false if that isn't
// possible.
inline bool NeedDisplay() {
  if (getenv("DISPLAY")) return true;
  int ready[2];
  if (pipe(ready) != 0) return false;
  if (fork() == 0) {
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    int quiet = open("/dev/null", O_WRONLY);
    dup2(quiet, 1);
    dup2(quiet, 2);
    std::string descriptor = std::to_string(ready[1]);
    execlp("Xvfb", "Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", "2600x1300x24", "-noreset",
           "-nolisten", "tcp", nullptr);
    _exit(1);
  }
  close(ready[1]);
  std::string number;
  char next;
  while (read(ready[0], &next, 1) == 1 && next != '\n') number += next;
  close(ready[0]);
  if (number.empty()) return false;
  setenv("DISPLAY", (":" + number).c_str(), 1);
  return true;
}

}  // namespace Skelder
