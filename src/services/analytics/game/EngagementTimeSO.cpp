#include "services/analytics/game/EngagementTimeSO.h"

#include "engine/core/TypeBuilder.h"

namespace Kelmar::Analytics {

void EngagementTimeSO::Describe(Engine::TypeBuilder<EngagementTimeSO>& type) {
    type.Json<&EngagementTimeSO::_RecordedTimeSeconds>("rec").Json<&EngagementTimeSO::_TrackingStart>("s");
}

}  // namespace Kelmar::Analytics
