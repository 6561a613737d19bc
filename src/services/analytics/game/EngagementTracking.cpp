#include "services/analytics/game/EngagementTracking.h"

#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/sequencing/timers/TimerManager.h"

using namespace Engine;
using Kelmar::Data::SaveData;

namespace Kelmar::Analytics {

void EngagementTimeTracker::OnStart() { SaveData::DoWhenLoaded({this, &EngagementTimeTracker::Initialize}); }
std::int64_t EngagementTimeTracker::GetCurrentTimestamp() const {
    const auto* timers = Orvik::Core::AGame::Service<Orvik::Timer::ITimerManager>();
    const DateTime now = timers ? timers->GetCurrentUtcDateTime() : DateTime::UtcNow();
    const DateTime unixEpoch = DateTime::Of(1970, 1, 1);
    return (now - unixEpoch).Ticks / Orvik::Timer::TicksPerSecond;
}
Orvik::Analytics::EngagementTracking::IEngagementTimeSO& EngagementTimeTracker::Data() const {
    return SaveData::AppData().EngagementTimeSO();
}
Orvik::Saving::Dirty::ASaveObjectDirty& EngagementTimeTracker::RootSaveObject() const { return SaveData::AppData(); }

}  // namespace Kelmar::Analytics
