#pragma once
#include "framework/core/ServiceBases.h"
#include "services/notifications/NotificationsImplementation.h"

namespace Orvik::Notifications {

struct NotificationProbability {
    static void Describe(Engine::TypeBuilder<NotificationProbability>& type);
    Engine::Ref<ALocalNotificationPreset> Notification;
    int MinSecondsFromOtherNotifications = 0;
    float ChanceToSkip = 0;  // 0 to 1
};

// Schedules notifications. When the game returns to the foreground, notifications with the mode OnSwitchToBackground are cancelled.
class NotificationsManager : public Core::AServiceManager<NotificationsManager>,
                             public virtual Core::IApplicationPauseHandler,
                             public virtual INotificationCallbacks {
public:
    using PushCallback = Engine::Callback<void(const std::string& token)>;
    using ClickedCallback = Engine::Callback<void(ALocalNotificationPreset& preset)>;
    static void Describe(Engine::TypeBuilder<NotificationsManager>& type);

    // The callback receives the token for push notifications: immediately if the token is known, and again whenever there is a new token.
    static void RegisterPushNotificationsWhenReady(PushCallback callback);
    // The callback is called once, when the player has opened the game by tapping a notification.
    static void RegisterOnClickedNotificationWhenReady(ClickedCallback callback);
    static void UnRegisterOnClickedNotificationWhenReady();

    void OnInitialized() override;
    // The phone's back-end has to call this when the player has opened the game by tapping a notification.
    void OnNotificationClicked(const ReceivedNotificationInfo& notification) override;
    void OnReceivedNotifications(const std::vector<ReceivedNotificationInfo>& notifications) override;
    void OnRegistrationIdReceived(const std::string& providerName, const std::string& registrationId) override;
    void OnApplicationPause(bool isPaused) override;

    // Schedules the presets with this mode, in order of priority. Skips presets whose OnRescheduleRequest() returns nullopt, and those that
    // NotificationProbability rules out.
    virtual void RescheduleNotifications(ScheduleModes mode);
    void CancelNotificationInMode(ScheduleModes mode);
    void ScheduleNotification(const ALocalNotificationPreset& preset, const ScheduleSetup& setup,
                              const std::optional<NotificationOptions>& options = {});
    void ScheduleNotification(const LocalAutoNotificationPreset& preset) { ScheduleNotification(preset, preset.ScheduleSetup); }
    Engine::Ref<ALocalNotificationPreset> GetNotificationPresetByID(int id) const;
    // Describes errors in the list of presets, such as duplicate IDs or an empty list. Returns nullopt if there are no errors.
    std::optional<std::string> CheckIdDuplicity() const;

    const std::optional<ReceivedNotificationInfo>& ClickedNotification() const { return _clickedNotification; }
    const std::vector<ReceivedNotificationInfo>& ReceivedNotifications() const { return _receivedNotifications; }

    std::vector<NotificationProbability> NotificationPresetsByPriority;

protected:
    void OnWake() override;

private:
    struct CallbackState;
    static CallbackState& Callbacks();
    static void CallPushCallbackIfReady();
    static void CallClickedCallbackIfReady();

    Engine::Ref<ANotificationsImplementation> Implementation;
    bool Enabled = true, RegisterForPush = true;
    std::optional<ReceivedNotificationInfo> _clickedNotification;
    std::vector<ReceivedNotificationInfo> _receivedNotifications;
};

}  // namespace Orvik::Notifications
