#include "services/RegisterServices.h"
#include "services/analytics/EngagementTracking.h"

namespace Kelmar {

void RegisterAnalyticsTypes() { Engine::RegisterType<Analytics::EngagementTimeTracker>(); }

}  // namespace Kelmar
