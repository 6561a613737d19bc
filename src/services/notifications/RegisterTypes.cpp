#include "services/RegisterServices.h"
#include "services/notifications/MobileNotifications.h"
#include "services/notifications/NotificationsManager.h"

namespace Kelmar {

void RegisterNotificationTypes() {
    using namespace Orvik::Notifications;
    Engine::RegisterType<LocalNotificationPreset>();
    Engine::RegisterType<LocalAutoNotificationPreset>();
    Engine::RegisterType<NotificationsManager>();
    Engine::RegisterType<MobileNotifications::MobileNotificationSettings>();
    Engine::RegisterType<MobileNotifications::MobileNotificationsImplementation>();
}

}  // namespace Kelmar
