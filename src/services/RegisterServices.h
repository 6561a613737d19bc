#pragma once

namespace Kelmar {

// Each module defines its function in its RegisterTypes.cpp. The game calls them.
void RegisterConsentTypes();
void RegisterNotificationTypes();
void RegisterAdTypes();
void RegisterAnalyticsTypes();

}  // namespace Kelmar
