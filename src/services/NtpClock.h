#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/Lifetime.h"
#include "services/DateTime.h"

namespace Skelder {

// The time that an SNTP server sent, or none when the bytes are no full reply of a server that knows it.
std::optional<DateTime> ReadSntpReply(std::span<const uint8_t> reply);

// Asks a public time server for the time. Each sync takes the next one of the list.
class NtpClock {
public:
  struct Setup {
    std::vector<std::string> Servers;
    int Port = 123;
  };
  static const Setup& PublicServers();

  NtpClock(MainThreadDispatcher& dispatcher, Setup setup) : _setup(std::move(setup)), _mail(dispatcher) {}

  void Sync();

  bool Ready = false;
  DateTime ServerTime;  // at the moment of Ready
  std::function<void()> OnReady;

private:
  const Setup _setup;
  size_t _lastServer = 0;
  int _sync = 0;
  Mailbox _mail;
};

}  // namespace Skelder
