#pragma once

#include <functional>

#include "engine/Signal.h"

namespace Skelder {

// The last known state of one area: what the backend has sent, with the changes that the player has made
// since. Caches live as long as the app runs, and each reload refills the same ones.
template <class TSelf, class TProto>
class MetagameCache {
public:
  MetagameCache() = default;
  virtual ~MetagameCache() = default;
  MetagameCache(const MetagameCache&) = delete;

  virtual void UpdateCache(const TProto& data) = 0;

  // Calls `callback` on each change for as long as the connection is kept. Unless `addOnly` is true, it also
  // calls it at once.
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
