#include "engine/content/Content.h"
#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/flow/time/TutorialPauseEvents.h"

namespace Kelmar {

void RegisterTimeTypes() {
    using namespace ::Entities::TimeScale::TutorialPauseEvents;
    Engine::RegisterType<Entities::TimeScale::TimeScaleGlobalData>();
    Engine::RegisterType<Entities::TimeScale::TimeScaleManager>();
    Engine::RegisterType<TutorialPauseTaskShootAtCharacter>();
    Engine::RegisterType<TutorialPauseEventDisplay>();
    Engine::Content::AddCheck(&Entities::TimeScale::CheckTimeScales);
}

}  // namespace Kelmar
