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

// Reminds the player to come back. What is planned when the game goes to the background is taken back when he returns.
class NotificationsManager : public Core::AServiceManager<NotificationsManager>,
                             public virtual Core::IApplicationPauseHandler,
                             public virtual INotificationCallbacks {
public:
    using PushCallback = Engine::Callback<void(const std::string& token)>;
    using ClickedCallback = Engine::Callback<void(ALocalNotificationPreset& preset)>;
    static void Describe(Engine::TypeBuilder<NotificationsManager>& type);

    static void RegisterPushNotificationsWhenReady(PushCallback callback);         // again with each new token
    static void RegisterOnClickedNotificationWhenReady(ClickedCallback callback);  // once
    static void UnRegisterOnClickedNotificationWhenReady();

    void OnInitialized() override;
    void OnNotificationClicked(const ReceivedNotificationInfo& notification) override;  // for whoever connects a phone: it opened the game
    void OnReceivedNotifications(const std::vector<ReceivedNotificationInfo>& notifications) override;
    void OnRegistrationIdReceived(const std::string& providerName, const std::string& registrationId) override;
    void OnApplicationPause(bool isPaused) override;

    // Those of the mode, in their order; one that would come too close to an earlier one is left out.
    virtual void RescheduleNotifications(ScheduleModes mode);
    void CancelNotificationInMode(ScheduleModes mode);
    void ScheduleNotification(const ALocalNotificationPreset& preset, const ScheduleSetup& setup,
                              const std::optional<NotificationOptions>& options = {});
    void ScheduleNotification(const LocalAutoNotificationPreset& preset) { ScheduleNotification(preset, preset.ScheduleSetup); }
    Engine::Ref<ALocalNotificationPreset> GetNotificationPresetByID(int id) const;
    std::optional<std::string> CheckIdDuplicity() const;  // for authors: what is wrong with the list

    const std::optional<ReceivedNotificationInfo>& ClickedNotification() const { return _clickedNotification; }
    const std::vector<ReceivedNotificationInfo>& ReceivedNotifications() const { return _receivedNotifications; }

    std::vector<NotificationProbability> NotificationPresetsByPriority;

protected:
    void OnWake() override;

private:
    struct Waiting;
    static Waiting& WaitingCallbacks();
    static void CheckPushCallback();
    static void CheckClickedCallback();

    Engine::Ref<ANotificationsImplementation> Implementation;
    bool Enabled = true, RegisterForPush = true;
    std::optional<ReceivedNotificationInfo> _clickedNotification;
    std::vector<ReceivedNotificationInfo> _receivedNotifications;
};

}  // namespace Orvik::Notifications
