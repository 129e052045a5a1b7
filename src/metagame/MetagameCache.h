#pragma once

#include <functional>

#include "engine/Signal.h"

namespace Skelder {

// The last known state of one area, as the backend sent it and as the player has changed it since. Caches
// live as long as the app's run and are refilled in place.
template <class TSelf, class TProto>
class MetagameCache {
public:
  MetagameCache() = default;
  virtual ~MetagameCache() = default;
  MetagameCache(const MetagameCache&) = delete;

  virtual void UpdateCache(const TProto& data) = 0;

  // `callback` hears of every change for as long as the connection is kept; unless `addOnly`, it is called at
  // once too.
  [[nodiscard]] Connection AddCacheObserverCallback(std::function<void(TSelf&)> callback,
                                                    bool addOnly = true) {
    if (!addOnly) callback(Self());
    return _observers.Connect(std::move(callback));
  }

protected:
  void NotifyObservers() { _observers(Self()); }

private:
  TSelf& Self() { return static_cast<TSelf&>(*this); }
  Signal<TSelf&> _observers;
};

}  // namespace Skelder
