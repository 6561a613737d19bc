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

// Schedules notifications that remind the player to come back. Those scheduled when the game goes to the background are cancelled when it
// returns to the foreground.
class NotificationsManager : public Core::AServiceManager<NotificationsManager>,
                             public virtual Core::IApplicationPauseHandler,
                             public virtual INotificationCallbacks {
public:
    using PushCallback = Engine::Callback<void(const std::string& token)>;
    using ClickedCallback = Engine::Callback<void(ALocalNotificationPreset& preset)>;
    static void Describe(Engine::TypeBuilder<NotificationsManager>& type);

    static void RegisterPushNotificationsWhenReady(PushCallback callback);         // called for every new token
    static void RegisterOnClickedNotificationWhenReady(ClickedCallback callback);  // called once
    static void UnRegisterOnClickedNotificationWhenReady();

    void OnInitialized() override;
    // Has to be called by the phone's back-end when the player has opened the game with a notification.
    void OnNotificationClicked(const ReceivedNotificationInfo& notification) override;
    void OnReceivedNotifications(const std::vector<ReceivedNotificationInfo>& notifications) override;
    void OnRegistrationIdReceived(const std::string& providerName, const std::string& registrationId) override;
    void OnApplicationPause(bool isPaused) override;

    // Schedules the presets with this mode, by priority. Skips those whose time is too close to one that is already scheduled.
    virtual void RescheduleNotifications(ScheduleModes mode);
    void CancelNotificationInMode(ScheduleModes mode);
    void ScheduleNotification(const ALocalNotificationPreset& preset, const ScheduleSetup& setup,
                              const std::optional<NotificationOptions>& options = {});
    void ScheduleNotification(const LocalAutoNotificationPreset& preset) { ScheduleNotification(preset, preset.ScheduleSetup); }
    Engine::Ref<ALocalNotificationPreset> GetNotificationPresetByID(int id) const;
    std::optional<std::string> CheckIdDuplicity() const;  // describes errors in the list of presets; nullopt if there are none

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
