#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace Skelder {

// Averages the samples of the last second, and measures how long the average has been above a threshold.
class NetworkAverageCounter {
public:
  explicit NetworkAverageCounter(int32_t maxValue) : _maxValue(maxValue) {}
  void Add(int32_t value);
  float Average() const { return _count ? static_cast<float>(_valuesSum) / static_cast<float>(_count) : 0; }
  bool HasProblem() const { return _problemUpdateCount > 30; }

private:
  int32_t _maxValue;
  int64_t _valuesSum = 0;
  int32_t _problemUpdateCount = 0;
  std::array<int32_t, 60> _values{};
  size_t _count = 0, _next = 0;
};

// Watches a client's connection to the match server. If it has had some problem for ten seconds without a
// break, the client leaves the match.
class NetworkStatusManager {
public:
  enum class StatusProblemType : int32_t {
    PacketLoss = 0,
    HighPing = 1,
    MovementSync = 2,
    MovementInterpolation = 3,
  };

  // Must be called once each fixed step, with milliseconds and percentages.
  void Update(int32_t rtt, int32_t ping, int32_t packetLossIn, int32_t packetLossOut);
  // Other components report problems that they notice.
  void AddStatusProblem(StatusProblemType type) { _connectionProblems |= Bit(type); }
  void RemoveStatusProblem(StatusProblemType type) { _connectionProblems &= ~Bit(type); }
  bool HasNetworkProblem() const { return _connectionProblems != 0; }

  bool ShouldDisconnect = false;

private:
  static uint32_t Bit(StatusProblemType type) { return 1u << static_cast<int32_t>(type); }
  void Set(StatusProblemType type, bool present) {
    present ? AddStatusProblem(type) : RemoveStatusProblem(type);
  }

  int32_t _shouldDisconnectCounter = 0;
  uint32_t _connectionProblems = 0;
  NetworkAverageCounter _averageRTT{1000}, _averagePing{1000};
  NetworkAverageCounter _averagePacketLossIn{50}, _averagePacketLossOut{50};
};

}  // namespace Skelder
