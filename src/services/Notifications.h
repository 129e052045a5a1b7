#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Fields.h"
#include "services/DateTime.h"
#include "services/PlatformLibraries.h"

namespace Skelder {
class World;
}

namespace Skelder::Vorn {

class PlayerProfile;

// A reminder that the device shows at a certain time, whether the game runs or not.
struct GameNotification {
  std::string Message, Title;
  std::string AnalyticsId;  // the reminder's name in analytics events
  // A picture from the web or from the game, with its own texts, or a custom look
  std::string PictureTitle, PictureText, PictureUrl, PictureName;
  std::string BackgroundImage, BackgroundIcon, NotificationIcon, TitleColor, DescriptionColor;
  DateTime FireUtcDate;  // by the clock of AppDateTime

  static constexpr auto Fields =
      FieldList(Field("Message", &GameNotification::Message), Field("Title", &GameNotification::Title),
                Field("PictureTitle", &GameNotification::PictureTitle),
                Field("PictureText", &GameNotification::PictureText),
                Field("PictureUrl", &GameNotification::PictureUrl),
                Field("PictureName", &GameNotification::PictureName),
                Field("BackgroundImage", &GameNotification::BackgroundImage),
                Field("BackgroundIcon", &GameNotification::BackgroundIcon),
                Field("NotificationIcon", &GameNotification::NotificationIcon),
                Field("TitleColor", &GameNotification::TitleColor),
                Field("DescriptionColor", &GameNotification::DescriptionColor));
};

// "config/NotificationsData.json"
struct NotificationsConfig {
  bool PushEnable = true, LocalEnable = true, RetentionEnable = true;
  // Reminders for players who stay away. After each of these numbers of days, a random one is shown. Title
  // and message are keys of texts.
  std::vector<GameNotification> RetentionNotifications;
  std::vector<int32_t> RetentionDays = {1, 2, 3, 4, 5, 6, 7, 8};

  static constexpr auto Fields =
      FieldList(Field("PushEnable", &NotificationsConfig::PushEnable),
                Field("LocalEnable", &NotificationsConfig::LocalEnable),
                Field("RetentionEnable", &NotificationsConfig::RetentionEnable),
                Field("RetentionNotifications", &NotificationsConfig::RetentionNotifications),
                Field("RetentionDays", &NotificationsConfig::RetentionDays));
};
struct NotificationsData {
  NotificationsConfig Config;
  std::string ProjectId, GoogleCloudManagerAppId;  // the ids for push messages
  bool useAutomaticScheduling = true;

  static constexpr auto Fields = FieldList(
      Field("Config", &NotificationsData::Config), Field("ProjectId", &NotificationsData::ProjectId),
      Field("GoogleCloudManagerAppId", &NotificationsData::GoogleCloudManagerAppId),
      Field("useAutomaticScheduling", &NotificationsData::useAutomaticScheduling));
};

// The form in which a reminder with a custom look is handed to the platform.
struct AndroidCustomNotification {
  std::string backgroundImage, backgroundIcon, notificationIcon, title, titleColor, description,
      descriptionColor, tag;
  int32_t delayInSeconds = 0;

  static constexpr auto Fields =
      FieldList(Field("backgroundImage", &AndroidCustomNotification::backgroundImage),
                Field("backgroundIcon", &AndroidCustomNotification::backgroundIcon),
                Field("notificationIcon", &AndroidCustomNotification::notificationIcon),
                Field("title", &AndroidCustomNotification::title),
                Field("titleColor", &AndroidCustomNotification::titleColor),
                Field("description", &AndroidCustomNotification::description),
                Field("descriptionColor", &AndroidCustomNotification::descriptionColor),
                Field("tag", &AndroidCustomNotification::tag),
                Field("delayInSeconds", &AndroidCustomNotification::delayInSeconds));
  std::string ToJson() const;
};

// Keeps the device's reminders up to date. When the game goes to the background or returns, it replaces all
// of them. While the game is in the foreground, only the reminders for players who stay away are set. Each
// world has one.
//
// Needs the world's LocalizationManager, and AppDateTime.
class Notifications {
public:
  static constexpr const char* AndroidNotifications = "AndroidNotifications";
  using Scheduler = std::function<std::vector<GameNotification>()>;

  Notifications(World& world, PlatformLibraries& libraries, PlayerProfile& player, NotificationsData data);

  // Called when the game goes to the background or ends.
  void RegisterLocalScheduler(Scheduler scheduler) { _schedulers.push_back(std::move(scheduler)); }
  void ClearRegisterLocalSchedulers() { _schedulers.clear(); }
  // Replaces the settings' RetentionNotifications.
  void RegisterCustomRetentationMessages(Scheduler messages) {
    _customRetentationMessages = std::move(messages);
  }

  void HandleApplicationStateChange(bool isBackground);

private:
  void ScheduleNotifications();
  void ScheduleRetationNotifications();
  void ScheduleLocalNotification(const GameNotification& notification);

  World& _world;
  PlatformLibraries& _libraries;
  const NotificationsData _data;
  std::vector<Scheduler> _schedulers;
  Scheduler _customRetentationMessages;
  Connection _playerIdChanged;
};

}  // namespace Skelder::Vorn
