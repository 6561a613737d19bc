#pragma once
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "services/notifications/NotificationPresets.h"

namespace Orvik::Notifications {

struct ReceivedNotificationInfo {
    std::string Title, Text, NotificationProfile;
    int UniqueID = 0;
};

class INotificationCallbacks {  // the functions that a back-end calls; implemented by NotificationsManager
public:
    virtual ~INotificationCallbacks() = default;
    virtual void OnInitialized() = 0;
    virtual void OnNotificationClicked(const ReceivedNotificationInfo& notification) = 0;
    virtual void OnReceivedNotifications(const std::vector<ReceivedNotificationInfo>& notifications) = 0;
    virtual void OnRegistrationIdReceived(const std::string& providerName, const std::string& registrationId) = 0;
};

// A back-end that shows notifications on the device.
class INotificationsImplementation {
public:
    using Options = std::optional<NotificationOptions>;
    virtual ~INotificationsImplementation() = default;
    virtual void Initialize(INotificationCallbacks& callbacks, bool registerForPush) = 0;
    virtual void ScheduleNotification(int triggerInSeconds, const std::string& title, const std::string& text, int id,
                                      const Options& options, const std::string& notificationProfile) = 0;
    virtual void ScheduleNotification(Engine::DateTime trigger, const std::string& title, const std::string& text, int id,
                                      const Options& options, const std::string& notificationProfile) = 0;
    virtual void CancelNotification(int id) = 0;
    virtual void CancelAllNotifications() = 0;
};
class ANotificationsImplementation : public Engine::Component, public virtual INotificationsImplementation {
public:
    static void Describe(Engine::TypeBuilder<ANotificationsImplementation>& type) { type.Base<Component>(); }
};

}  // namespace Orvik::Notifications
