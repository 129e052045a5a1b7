#pragma once

namespace Skelder {

// The game's events. This one keeps them to itself; whoever reports them overrides what it wants to know.
class IAnalytics {
public:
  virtual ~IAnalytics() = default;
  virtual void MetagameFailedToConnect() {}
  virtual void StartLoadingScreen() {}
  virtual void EndLoadingScreen() {}
};

}  // namespace Skelder
