#pragma once

#include <csignal>

namespace Skelder {

// Lets a server run until the system or Ctrl+C asks it to stop, also when the program that reads its log has
// ended. Create this object before any thread: the signals are blocked from then on, and new threads block
// them too.
class StopSignals {
public:
  StopSignals() {
    sigemptyset(&_signals);
    for (const int signal : {SIGINT, SIGTERM}) sigaddset(&_signals, signal);
    std::signal(SIGPIPE, SIG_IGN);
    pthread_sigmask(SIG_BLOCK, &_signals, nullptr);
  }
  void Wait() const {
    int signal = 0;
    sigwait(&_signals, &signal);
  }
  // For work before `Wait` that can take long.
  static bool HaveCome() {
    sigset_t pending;
    sigpending(&pending);
    return sigismember(&pending, SIGINT) == 1 || sigismember(&pending, SIGTERM) == 1;
  }

private:
  sigset_t _signals;
};

}  // namespace Skelder
