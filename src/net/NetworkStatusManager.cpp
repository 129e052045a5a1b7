#include "net/NetworkStatusManager.h"

namespace Skelder {

namespace {
constexpr int32_t StepsUntilDisconnect = 600;
}

void NetworkAverageCounter::Add(int32_t value) {
  if (_count == _values.size()) {
    _valuesSum -= _values[_next];
  } else {
    _count++;
  }
  _values[_next] = value;
  _valuesSum += value;
  _next = (_next + 1) % _values.size();
  _problemUpdateCount = Average() > static_cast<float>(_maxValue) ? _problemUpdateCount + 1 : 0;
}

void NetworkStatusManager::Update(int32_t rtt, int32_t ping, int32_t packetLossIn, int32_t packetLossOut) {
  _averageRTT.Add(rtt);
  _averagePing.Add(ping);
  _averagePacketLossIn.Add(packetLossIn);
  _averagePacketLossOut.Add(packetLossOut);
  Set(StatusProblemType::HighPing, _averageRTT.HasProblem() || _averagePing.HasProblem());
  Set(StatusProblemType::PacketLoss, _averagePacketLossIn.HasProblem() || _averagePacketLossOut.HasProblem());
  _shouldDisconnectCounter = HasNetworkProblem() ? _shouldDisconnectCounter + 1 : 0;
  if (_shouldDisconnectCounter >= StepsUntilDisconnect) ShouldDisconnect = true;
}

}  // namespace Skelder
