#pragma once

#include "metagame/MetagameCacheCollection.h"
#include "services/Notifications.h"

namespace Skelder {

// Reminds players who have left of the next match and of waiting chests. Lives as long as the caches.
//
// Needs the world's Notifications, PlayerPreferences, LocalizationManager, and AppDateTime.
class NotificationsWrapper {
public:
  NotificationsWrapper(World& world, std::shared_ptr<MetagamePlayerCache> playerCache,
                       std::shared_ptr<MetagameChestCache> chestCache);
  ~NotificationsWrapper();
  NotificationsWrapper(const NotificationsWrapper&) = delete;

private:
  using List = std::vector<Vorn::GameNotification>;
  List GetLocalNotifications() const;
  void ScheduleBattleNotifications(List& list) const;
  void ScheduleChestsNotifications(List& list) const;

  World& _world;
  const std::shared_ptr<MetagamePlayerCache> _playerCache;
  const std::shared_ptr<MetagameChestCache> _chestCache;
};

}  // namespace Skelder
