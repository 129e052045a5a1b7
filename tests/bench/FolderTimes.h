#pragma once

#include <array>
#include <atomic>
#include <csignal>
#include <cstdint>
#include <cstdio>
#include <execinfo.h>
#include <iterator>
#include <link.h>
#include <map>
#include <string>
#include <string_view>
#include <sys/time.h>
#include <unistd.h>

extern "C" char etext;  // the end of the program's code

namespace Skelder {

// Measures in which folders of src/ a benchmark spends its time. After each millisecond of processor time, it
// records which code is running. Time in libraries counts for the folder that has called them. There can only
// be one.
class FolderTimes {
public:
  FolderTimes() {
    std::array<void*, 1> first;
    backtrace(first.data(), 1);  // loads a library, which isn't possible in a signal handler
    dl_iterate_phdr(
        [](dl_phdr_info* program, size_t, void*) {
          _base = program->dlpi_addr;
          return 1;
        },
        nullptr);
    _count = 0;
    std::signal(SIGPROF, [](int) { Note(); });
    SetTimer(1000);
  }
  ~FolderTimes() { SetTimer(0); }

  // Only the time between these two calls is counted.
  void Start() { _isCounting = true; }
  void Stop() { _isCounting = false; }

  // Returns the share of each folder, from 0 to 1.
  std::map<std::string, double> Shares() {
    SetTimer(0);
    std::map<std::string, double> shares;
    std::string command = "addr2line -a -i -e /proc/" + std::to_string(getpid()) + "/exe";
    std::map<uintptr_t, int> samples;
    for (size_t i = 0; i < _count; i++) samples[_samples[i]]++;
    for (const auto& [address, count] : samples) {
      std::array<char, 32> text;
      std::snprintf(text.data(), text.size(), " %zx", address);
      command += text.data();
    }
    FILE* lines = popen(command.c_str(), "r");
    if (!lines) return shares;
    std::array<char, 4096> buffer;
    auto sample = samples.end();
    bool isFound = true;
    // Each address is followed by its line, and by the lines into which this was inlined.
    while (std::fgets(buffer.data(), buffer.size(), lines)) {
      const std::string_view line = buffer.data();
      if (line.starts_with("0x")) {
        sample = sample == samples.end() ? samples.begin() : std::next(sample);
        isFound = false;
      }
      constexpr std::string_view Sources = "/src/";
      const size_t start = line.rfind(Sources), end = line.rfind('/');
      if (isFound || start == std::string_view::npos || sample == samples.end()) continue;
      isFound = true;
      const size_t folder = start + Sources.size();
      shares[std::string(line.substr(folder, end < folder ? 0 : end - folder))] +=
          static_cast<double>(sample->second) / static_cast<double>(_count);
    }
    pclose(lines);
    return shares;
  }

private:
  static void SetTimer(int microseconds) {
    const itimerval timer{{0, microseconds}, {0, microseconds}};
    setitimer(ITIMER_PROF, &timer, nullptr);
  }
  static void Note() {
    if (!_isCounting || _count == _samples.size()) return;
    std::array<void*, 16> frames;
    const auto depth = static_cast<size_t>(backtrace(frames.data(), static_cast<int>(frames.size())));
    auto isOwn = [&](size_t i) {
      const auto address = reinterpret_cast<uintptr_t>(frames[i]);
      return address >= _base && address < reinterpret_cast<uintptr_t>(&etext);
    };
    size_t i = 0;
    while (i < depth && isOwn(i)) i++;  // skip this handler and the system's code that has called it
    while (i < depth && !isOwn(i)) i++;
    if (i < depth) _samples[_count++] = reinterpret_cast<uintptr_t>(frames[i]) - _base;
  }

  static inline std::array<uintptr_t, 10'000> _samples;
  static inline size_t _count = 0;
  static inline uintptr_t _base = 0;
  static inline std::atomic<bool> _isCounting = false;
};

}  // namespace Skelder
