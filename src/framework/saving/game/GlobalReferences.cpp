#include "framework/saving/game/GlobalReferences.h"

#include "engine/scene/SceneObject.h"
#include "framework/data/Variables.h"

using namespace Engine;

namespace Kelmar::Data {

void GlobalReferences::Describe(TypeBuilder<GlobalReferences>& type) {
    type.Base<DataAsset>()
        .Field<&GlobalReferences::_HeroTemplate>("HeroTemplate")
        .Field<&GlobalReferences::_WaypointPreviewTemplate>("WaypointPreviewTemplate")
        .Field<&GlobalReferences::_TutorialPauseEventDisplayTemplate>("TutorialPauseEventDisplayTemplate")
        .Field<&GlobalReferences::_TimeScaleInBulletTime>("TimeScaleInBulletTime");
}

}  // namespace Kelmar::Data
