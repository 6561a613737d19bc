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
    const std::string lowerId = Text::ToLower(channelId);
    for (const MobileNotificationChannelPreset& preset : _presets)
        if (IsDefault(channelId) || Text::ToLower(preset.ID) == lowerId) return &preset;
    return nullptr;
}

namespace Android {
static TimeSpan Seconds(int seconds) { return {seconds * std::int64_t{10'000'000}}; }
static std::string OrDefault(const std::string& text, std::string_view fallback) { return text.empty() ? std::string(fallback) : text; }

void MobileNotificationsImplementationAndroid::Describe(TypeBuilder<MobileNotificationsImplementationAndroid>& type) {
    type.Field<&MobileNotificationsImplementationAndroid::_settings>("_settings");
}
void MobileNotificationsImplementationAndroid::Initialize(INotificationCallbacks& callbacks, bool) {
    _callbacks = &callbacks;
    NotificationCenter& center = NotificationCenter::Current();
    center.SignalArrived.AddListener({this, &MobileNotificationsImplementationAndroid::OnArrived});
    if (!center.Initialize()) return;
    for (const MobileNotificationChannelPreset& channel : _settings->Presets()) {
        const bool isDefault = MobileNotificationSettings::IsDefault(channel.ID);
        center.RegisterChannel(OrDefault(channel.ID, "default"), OrDefault(channel.AndroidChannelName, isDefault ? "Default" : ""),
                               OrDefault(channel.AndroidChannelDescription, isDefault ? "General gameplay notifications" : ""),
                               static_cast<int>(channel.Importance));
    }
    callbacks.OnInitialized();
}
void MobileNotificationsImplementationAndroid::OnArrived(int id, const std::string& channel, const Notification& notification) {
    if (_callbacks) _callbacks->OnReceivedNotifications({{notification.Title, notification.Text, channel, id}});
}

void MobileNotificationsImplementationAndroid::ScheduleNotification(int triggerInSeconds, const std::string& title, const std::string& text,
                                                                    int id, const Options& options,
                                                                    const std::string& notificationProfile) {
    ScheduleNotification(DateTime::Now() + Seconds(triggerInSeconds), title, text, id, options, notificationProfile);
}
void MobileNotificationsImplementationAndroid::ScheduleNotification(DateTime trigger, const std::string& title, const std::string& text,
                                                                    int id, const Options&, const std::string& notificationProfile) {
    Send(id, notificationProfile, {.Title = title, .Text = text, .FireTime = trigger});
}
void MobileNotificationsImplementationAndroid::ScheduleNotificationRepeating(int firstTriggerInSeconds, int intervalSeconds,
                                                                             const std::string& title, const std::string& text, int id,
                                                                             const Options& options,
                                                                             const std::string& notificationProfile) {
    ScheduleNotificationRepeating(DateTime::Now() + Seconds(firstTriggerInSeconds), intervalSeconds, title, text, id, options,
                                  notificationProfile);
}
void MobileNotificationsImplementationAndroid::ScheduleNotificationRepeating(DateTime firstTrigger, int intervalSeconds,
                                                                             const std::string& title, const std::string& text, int id,
                                                                             const Options&, const std::string& notificationProfile) {
    Send(id, notificationProfile, {.Title = title, .Text = text, .FireTime = firstTrigger, .RepeatEvery = Seconds(intervalSeconds)});
}
void MobileNotificationsImplementationAndroid::Send(int id, const std::string& notificationProfile, Notification notification) const {
    const MobileNotificationChannelPreset* preset = _settings->TryGetPresetByChannelId(notificationProfile);
    if (!preset)
        return Log::Warning("There is no notification channel '" + notificationProfile + "'; '" + notification.Title + "' is not sent.");
    notification.SmallIcon = preset->AndroidSmallIcon;
    notification.LargeIcon = preset->AndroidLargeIcon;
    notification.Color = Utils::ToNullable(preset->Color);
    NotificationCenter::Current().Send(id, OrDefault(notificationProfile, "default"), std::move(notification));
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
