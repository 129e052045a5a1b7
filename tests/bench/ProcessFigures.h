#pragma once

#include <ctime>
#include <fstream>
#include <string>
#include <unistd.h>

namespace Skelder {

// Returns how long processors have worked for a process. Other processes don't affect this.
inline double ProcessorSeconds(pid_t process = getpid()) {
  clockid_t clock = 0;
  clock_getcpuclockid(process, &clock);
  timespec time{};
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

inline double ResidentMegabytes(pid_t process = getpid()) {
  std::ifstream file("/proc/" + std::to_string(process) + "/statm");
  double all = 0, resident = 0;
  file >> all >> resident;
  return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

}  // namespace Skelder
