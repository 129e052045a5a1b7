#pragma once

#include <atomic>
#include <chrono>
#include <future>
#include <grpc/event_engine/event_engine.h>
#include <grpc/support/time.h>
#include <grpcpp/alarm.h>
#include <memory>

// Parts of gRPC that its headers leave out
extern "C" gpr_timespec (*gpr_now_impl)(gpr_clock_type);
namespace grpc_event_engine::experimental {
std::shared_ptr<EventEngine> GetDefaultEventEngine();
}

namespace Skelder {

// With this, tests don't have to wait for gRPC's timers.
class GrpcClock {
public:
  GrpcClock() {
    _ahead = 0;
    gpr_now_impl = [](gpr_clock_type type) {
      gpr_timespec now = _usual(type);
      if (type == GPR_CLOCK_MONOTONIC) now.tv_sec += _ahead;
      return now;
    };
  }
  ~GrpcClock() { gpr_now_impl = _usual; }
  GrpcClock(const GrpcClock&) = delete;

  // Returns when gRPC has noticed.
  void Skip(int seconds) {
    // It only looks at its clock when its next timer is due. Some of its parts have timers of their own.
    constexpr std::chrono::milliseconds soon(3);
    const auto first = std::make_shared<std::promise<void>>(),
               second = std::make_shared<std::promise<void>>();
    grpc::Alarm alarm;
    alarm.Set(std::chrono::system_clock::now() + soon, [first](bool) { first->set_value(); });
    grpc_event_engine::experimental::GetDefaultEventEngine()->RunAfter(soon,
                                                                       [second] { second->set_value(); });
    _ahead += seconds;
    first->get_future().wait();
    second->get_future().wait();
  }

private:
  static inline gpr_timespec (*const _usual)(gpr_clock_type) = gpr_now_impl;
  static inline std::atomic<int> _ahead = 0;
};

}  // namespace Skelder
