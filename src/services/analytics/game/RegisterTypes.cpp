#include "game/RegisterGame.h"
#include "services/analytics/game/EngagementTracking.h"

namespace Kelmar {

void RegisterEngagementTypes() { Engine::RegisterType<Analytics::EngagementTimeTracker>(); }

}  // namespace Kelmar
