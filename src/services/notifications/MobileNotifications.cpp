#include "services/notifications/MobileNotifications.h"

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/platform/NotificationCenter.h"

using namespace Engine;

namespace Orvik::Notifications::MobileNotifications {

void MobileNotificationChannelPreset::Describe(TypeBuilder<MobileNotificationChannelPreset>& type) {
    type.Field<&MobileNotificationChannelPreset::ID>("ID")
        .Field<&MobileNotificationChannelPreset::AndroidChannelName>("AndroidChannelName")
        .Field<&MobileNotificationChannelPreset::AndroidChannelDescription>("AndroidChannelDescription")
        .Field<&MobileNotificationChannelPreset::Importance>("Importance")
        .Field<&MobileNotificationChannelPreset::AndroidSmallIcon>("AndroidSmallIcon")
        .Field<&MobileNotificationChannelPreset::AndroidLargeIcon>("AndroidLargeIcon")
        .Field<&MobileNotificationChannelPreset::AndroidIcon5Plus>("AndroidIcon5Plus")
        .Field<&MobileNotificationChannelPreset::Color>("Color");
}
void MobileNotificationSettings::Describe(TypeBuilder<MobileNotificationSettings>& type) {
    type.Base<DataAsset>().Field<&MobileNotificationSettings::_presets>("_presets");
}
const MobileNotificationChannelPreset* MobileNotificationSettings::TryGetPresetByChannelId(const std::string& channelId) const {
    if (IsDefault(channelId)) return _presets.empty() ? nullptr : &_presets.front();
    const std::string lowerId = Text::ToLower(channelId);
    for (const MobileNotificationChannelPreset& preset : _presets)
        if (Text::ToLower(preset.ID) == lowerId) return &preset;
    return nullptr;
}

namespace Android {
static TimeSpan SecondsToTimeSpan(int seconds) {
    constexpr std::int64_t ticksPerSecond = 10'000'000;
    return {seconds * ticksPerSecond};
}
static std::string ValueOrDefault(const std::string& text, std::string_view defaultValue) {
    return text.empty() ? std::string(defaultValue) : text;
}

void MobileNotificationsImplementationAndroid::Describe(TypeBuilder<MobileNotificationsImplementationAndroid>& type) {
    type.Field<&MobileNotificationsImplementationAndroid::_settings>("_settings");
}
static void RegisterChannel(NotificationCenter& center, const MobileNotificationChannelPreset& channel) {
    // For the default channel, replace empty texts by default texts.
    const bool isDefault = MobileNotificationSettings::IsDefault(channel.ID);
    const std::string id = ValueOrDefault(channel.ID, "default");
    const std::string_view defaultName = isDefault ? "Default" : "";
    const std::string_view defaultDescription = isDefault ? "General gameplay notifications" : "";
    const std::string name = ValueOrDefault(channel.AndroidChannelName, defaultName);
    const std::string description = ValueOrDefault(channel.AndroidChannelDescription, defaultDescription);
    center.RegisterChannel(id, name, description, static_cast<int>(channel.Importance));
}

void MobileNotificationsImplementationAndroid::Initialize(INotificationCallbacks& callbacks, bool /*registerForPush*/) {
    _callbacks = &callbacks;

    NotificationCenter& center = NotificationCenter::Current();
    center.SignalArrived.AddListener({this, &MobileNotificationsImplementationAndroid::OnArrived});

    // Without the player's permission, no notifications can be sent.
    const bool isPermitted = center.Initialize();
    if (!isPermitted) return;

    for (const MobileNotificationChannelPreset& channel : _settings->Presets()) RegisterChannel(center, channel);
    callbacks.OnInitialized();
}
void MobileNotificationsImplementationAndroid::OnArrived(int id, const std::string& channel, const Notification& notification) {
    if (_callbacks) _callbacks->OnReceivedNotifications({{notification.Title, notification.Text, channel, id}});
}

void MobileNotificationsImplementationAndroid::ScheduleNotification(int triggerInSeconds, const std::string& title, const std::string& text,
                                                                    int id, const Options& options,
                                                                    const std::string& notificationProfile) {
    ScheduleNotification(DateTime::Now() + SecondsToTimeSpan(triggerInSeconds), title, text, id, options, notificationProfile);
}
void MobileNotificationsImplementationAndroid::ScheduleNotification(DateTime trigger, const std::string& title, const std::string& text,
                                                                    int id, const Options&, const std::string& notificationProfile) {
    Send(id, notificationProfile, {.Title = title, .Text = text, .FireTime = trigger});
}
void MobileNotificationsImplementationAndroid::ScheduleNotificationRepeating(int firstTriggerInSeconds, int intervalSeconds,
                                                                             const std::string& title, const std::string& text, int id,
                                                                             const Options& options,
                                                                             const std::string& notificationProfile) {
    const DateTime firstTrigger = DateTime::Now() + SecondsToTimeSpan(firstTriggerInSeconds);
    ScheduleNotificationRepeating(firstTrigger, intervalSeconds, title, text, id, options, notificationProfile);
}
void MobileNotificationsImplementationAndroid::ScheduleNotificationRepeating(DateTime firstTrigger, int intervalSeconds,
                                                                             const std::string& title, const std::string& text, int id,
                                                                             const Options&, const std::string& notificationProfile) {
    const TimeSpan interval = SecondsToTimeSpan(intervalSeconds);
    Send(id, notificationProfile, {.Title = title, .Text = text, .FireTime = firstTrigger, .RepeatInterval = interval});
}
void MobileNotificationsImplementationAndroid::Send(int id, const std::string& channelId, Notification notification) const {
    const MobileNotificationChannelPreset* channel = _settings->TryGetPresetByChannelId(channelId);
    if (!channel) {
        Log::Warning("There is no notification channel '" + channelId + "'; '" + notification.Title + "' is not sent.");
        return;
    }

    // All notifications of a channel have the same icons and colour.
    notification.SmallIcon = channel->AndroidSmallIcon;
    notification.LargeIcon = channel->AndroidLargeIcon;
    notification.Color = Utils::ToNullable(channel->Color);  // nullopt if the channel has no colour
    NotificationCenter::Current().Send(id, ValueOrDefault(channelId, "default"), std::move(notification));
}
void MobileNotificationsImplementationAndroid::CancelNotification(int id) { NotificationCenter::Current().Cancel(id); }
void MobileNotificationsImplementationAndroid::CancelAllNotifications() { NotificationCenter::Current().CancelAll(); }
}  // namespace Android

void MobileNotificationsImplementation::Describe(TypeBuilder<MobileNotificationsImplementation>& type) {
    type.Base<ANotificationsImplementation>().Field<&MobileNotificationsImplementation::_androidImplementation>("_androidImplementation");
}
void MobileNotificationsImplementation::Initialize(INotificationCallbacks& callbacks, bool registerForPush) {
    _platformImplementation = &_androidImplementation;
    _platformImplementation->Initialize(callbacks, registerForPush);
}
void MobileNotificationsImplementation::ScheduleNotification(int triggerInSeconds, const std::string& title, const std::string& text,
                                                             int id, const Options& options, const std::string& notificationProfile) {
    if (_platformImplementation)
        _platformImplementation->ScheduleNotification(triggerInSeconds, title, text, id, options, notificationProfile);
}
void MobileNotificationsImplementation::ScheduleNotification(DateTime trigger, const std::string& title, const std::string& text, int id,
                                                             const Options& options, const std::string& notificationProfile) {
    if (_platformImplementation) _platformImplementation->ScheduleNotification(trigger, title, text, id, options, notificationProfile);
}
void MobileNotificationsImplementation::CancelNotification(int id) {
    if (_platformImplementation) _platformImplementation->CancelNotification(id);
}
void MobileNotificationsImplementation::CancelAllNotifications() {
    if (_platformImplementation) _platformImplementation->CancelAllNotifications();
}

}  // namespace Orvik::Notifications::MobileNotifications
