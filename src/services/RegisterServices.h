#pragma once

namespace Kelmar {

// Each function registers the types of one module, and is defined in the RegisterTypes.cpp of this module.
void RegisterConsentTypes();
void RegisterNotificationTypes();
void RegisterAdTypes();
void RegisterAnalyticsTypes();

}  // namespace Kelmar
