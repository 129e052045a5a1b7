#include "services/Notifications.h"

#include <nlohmann/json.hpp>

#include "core/CollectionExtensions.h"
#include "engine/Numbers.h"
#include "engine/World.h"
#include "services/AppDateTime.h"
#include "services/LocalizationManager.h"
#include "services/PlayerProfile.h"

namespace Skelder::Vorn {

namespace {

// The platform finds the game's pictures by these names.
std::string PictureOf(const std::string& name) {
  return "notification_" + name;
}

}  // namespace

std::string AndroidCustomNotification::ToJson() const {
  nlohmann::ordered_json json;
  ForEachField(*this, [&](std::string_view name, const auto& value) { json[std::string(name)] = value; });
  return json.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

Notifications::Notifications(World& world, PlatformLibraries& libraries, PlayerProfile& player,
                             NotificationsData data)
    : _world(world), _libraries(libraries), _data(std::move(data)) {
  libraries.Call(AndroidNotifications, "Init", CurrentActivity(), _data.ProjectId,
                 _data.GoogleCloudManagerAppId, false);
  _playerIdChanged = player.PlayerIdChanged.Connect([this, &player] {
    if (_data.Config.PushEnable) _libraries.Call(AndroidNotifications, "EnablePush", player.PlayerId());
  });
}

void Notifications::HandleApplicationStateChange(bool isBackground) {
  if (!_data.useAutomaticScheduling) return;
  _libraries.Call(AndroidNotifications, "Clear");
  if (isBackground) ScheduleNotifications();
  ScheduleRetationNotifications();
}

void Notifications::ScheduleNotifications() {
  for (const Scheduler& scheduler : _schedulers)
    for (const GameNotification& notification : scheduler())
      if (notification.FireUtcDate > AppDateTime::UtcNow(_world)) ScheduleLocalNotification(notification);
}

void Notifications::ScheduleRetationNotifications() {
  if (!_data.Config.RetentionEnable) return;
  const auto messages =
      _customRetentationMessages ? _customRetentationMessages() : _data.Config.RetentionNotifications;
  if (messages.empty()) return;
  const auto& texts = _world.Service<LocalizationManager>();
  for (const int32_t day : _data.Config.RetentionDays) {
    GameNotification notification = CollectionExtensions::RandomOf(_world.Effects, messages);
    notification.Title = texts.GetLocalizedString(notification.Title);
    notification.Message = texts.GetLocalizedString(notification.Message);
    notification.AnalyticsId = "retention" + std::to_string(day);
    notification.FireUtcDate = AppDateTime::UtcNow(_world) + std::chrono::days(day);
    ScheduleLocalNotification(notification);
  }
}

void Notifications::ScheduleLocalNotification(const GameNotification& n) {
  if (!_data.Config.LocalEnable) return;
  const int64_t delay =
      std::chrono::duration_cast<std::chrono::seconds>(n.FireUtcDate - AppDateTime::UtcNow(_world)).count();
  if (!n.PictureUrl.empty()) {
    _libraries.Call(AndroidNotifications, "DisplayLaterWithUrlPicture", n.AnalyticsId, n.Title, n.Message,
                    delay, n.PictureUrl, n.PictureTitle, n.PictureText);
  } else if (!n.PictureName.empty()) {
    _libraries.Call(AndroidNotifications, "DisplayLaterWithLocalPicture", n.AnalyticsId, n.Title, n.Message,
                    delay, PictureOf(n.PictureName), n.PictureTitle, n.PictureText);
  } else if (!n.BackgroundImage.empty() || !n.TitleColor.empty() || !n.DescriptionColor.empty()) {
    const AndroidCustomNotification custom{.backgroundImage = PictureOf(n.BackgroundImage),
                                           .backgroundIcon = PictureOf(n.BackgroundIcon),
                                           .notificationIcon = PictureOf(n.NotificationIcon),
                                           .title = n.Title,
                                           .titleColor = n.TitleColor,
                                           .description = n.Message,
                                           .descriptionColor = n.DescriptionColor,
                                           .tag = n.AnalyticsId,
                                           .delayInSeconds = ClampTo<int32_t>(delay)};
    _libraries.Call(AndroidNotifications, "DisplayLaterWithCustomNotification", custom.ToJson());
  } else {
    _libraries.Call(AndroidNotifications, "DisplayLater", n.AnalyticsId, n.Title, n.Message, delay);
  }
}

}  // namespace Skelder::Vorn
