#pragma once

namespace Kelmar {

// Each module defines its function in its RegisterTypes.cpp. RegisterGame calls all of them.
void RegisterConsentTypes();
void RegisterNotificationTypes();
void RegisterAdTypes();
void RegisterAnalyticsTypes();

}  // namespace Kelmar
