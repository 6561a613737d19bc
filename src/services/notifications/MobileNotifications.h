#pragma once
#include "engine/core/MathTypes.h"
#include "framework/data/FieldWrappers.h"
#include "services/notifications/NotificationsImplementation.h"

namespace Engine {
struct Notification;
}

// The back-end that sends notifications to the phone's notification centre.
namespace Orvik::Notifications::MobileNotifications {

enum class Importance : int { None = 0, Low = 2, Default = 3, High = 4 };  // the phone's operating system defines these numbers
inline std::array<Engine::EnumName, 4> EnumNames(Importance) { return {{{"None", 0}, {"Low", 2}, {"Default", 3}, {"High", 4}}}; }

struct MobileNotificationChannelPreset {  // a notification channel, which players can mute in the phone's settings
    static void Describe(Engine::TypeBuilder<MobileNotificationChannelPreset>& type);
    std::string ID, AndroidChannelName, AndroidChannelDescription;
    MobileNotifications::Importance Importance = MobileNotifications::Importance::Default;
    std::string AndroidSmallIcon, AndroidLargeIcon, AndroidIcon5Plus;
    Utils::ToggleableField<Engine::Color> Color{{}, false};
};
class MobileNotificationSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<MobileNotificationSettings>& type);
    static bool IsDefault(std::string_view id) { return id.empty() || id == "default"; }
    const std::vector<MobileNotificationChannelPreset>& Presets() const { return _presets; }
    // If `channelId` means the default channel, returns the first preset. Returns null if there is no preset for the channel.
    const MobileNotificationChannelPreset* TryGetPresetByChannelId(const std::string& channelId) const;

private:
    std::vector<MobileNotificationChannelPreset> _presets;
};

namespace Android {
class MobileNotificationsImplementationAndroid : public Engine::RefTarget, public virtual INotificationsImplementation {
public:
    static void Describe(Engine::TypeBuilder<MobileNotificationsImplementationAndroid>& type);
    void Initialize(INotificationCallbacks& callbacks, bool registerForPush) override;
    void ScheduleNotification(int triggerInSeconds, const std::string& title, const std::string& text, int id, const Options& options,
                              const std::string& notificationProfile) override;
    void ScheduleNotification(Engine::DateTime trigger, const std::string& title, const std::string& text, int id, const Options& options,
                              const std::string& notificationProfile) override;
    void ScheduleNotificationRepeating(int firstTriggerInSeconds, int intervalSeconds, const std::string& title, const std::string& text,
                                       int id, const Options& options, const std::string& notificationProfile);
    void ScheduleNotificationRepeating(Engine::DateTime firstTrigger, int intervalSeconds, const std::string& title,
                                       const std::string& text, int id, const Options& options, const std::string& notificationProfile);
    void CancelNotification(int id) override;
    void CancelAllNotifications() override;

private:
    void OnArrived(int id, const std::string& channel, const Engine::Notification& notification);
    void Send(int id, const std::string& channelId, Engine::Notification notification) const;

    Engine::Ref<MobileNotificationSettings> _settings;
    Engine::Ref<INotificationCallbacks> _callbacks;
};
}  // namespace Android

class MobileNotificationsImplementation : public ANotificationsImplementation {
public:
    static void Describe(Engine::TypeBuilder<MobileNotificationsImplementation>& type);
    void Initialize(INotificationCallbacks& callbacks, bool registerForPush) override;
    void ScheduleNotification(int triggerInSeconds, const std::string& title, const std::string& text, int id, const Options& options,
                              const std::string& notificationProfile) override;
    void ScheduleNotification(Engine::DateTime trigger, const std::string& title, const std::string& text, int id, const Options& options,
                              const std::string& notificationProfile) override;
    void CancelNotification(int id) override;
    void CancelAllNotifications() override;

private:
    Android::MobileNotificationsImplementationAndroid _androidImplementation;
    INotificationsImplementation* _platformImplementation = nullptr;  // null before Initialize(); calls are ignored until then
};

}  // namespace Orvik::Notifications::MobileNotifications
