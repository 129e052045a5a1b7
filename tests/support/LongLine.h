#pragma once

#include <deque>
#include <memory>

#include "engine/net/Link.h"

namespace Skelder {

// A line that is longer than those of the other clients of a test:
//
//   match.Between = LongLine::Of(match.Time, 0.15);  // for clients that join from now on
//
// The match server doesn't measure this delay, so it doesn't believe what the client saw in a lunge's way.
class LongLine final : public ILink {
public:
  static auto Of(ITimeSource& time, double delaySeconds) {
    return [&time, delaySeconds](std::unique_ptr<ILink> line) -> std::unique_ptr<ILink> {
      return std::make_unique<LongLine>(std::move(line), time, delaySeconds);
    };
  }
  LongLine(std::unique_ptr<ILink> line, ITimeSource& time, double delaySeconds)
      : _line(std::move(line)), _time(time), _delay(delaySeconds) {}

  bool Poll(Event& event) override {
    const double now = _time.MonotonicSeconds();
    for (; !_leaving.empty() && _leaving.front().Due <= now; _leaving.pop_front()) {
      const Leaving& next = _leaving.front();
      _line->Send(next.Peer, next.Channel, next.Data);
    }
    for (Event arrived; _line->Poll(arrived);) _arriving.push_back({now + _delay, std::move(arrived)});
    if (_arriving.empty() || _arriving.front().Due > now) return false;
    event = std::move(_arriving.front().What);
    _arriving.pop_front();
    return true;
  }
  void Send(PeerId peer, Channel channel, std::span<const uint8_t> data) override {
    _leaving.push_back({_time.MonotonicSeconds() + _delay, peer, channel, Bytes(data.begin(), data.end())});
  }
  void Close(PeerId peer) override { _line->Close(peer); }
  int32_t PingMilliseconds() const override {
    return _line->PingMilliseconds() + static_cast<int32_t>(2000 * _delay);
  }

private:
  struct Arriving {
    double Due;
    Event What;
  };
  struct Leaving {
    double Due;
    PeerId Peer;
    Skelder::Channel Channel;
    Bytes Data;
  };
  std::unique_ptr<ILink> _line;
  ITimeSource& _time;
  const double _delay;
  std::deque<Arriving> _arriving;
  std::deque<Leaving> _leaving;
};

}  // namespace Skelder
