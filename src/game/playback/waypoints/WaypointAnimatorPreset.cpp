#include "game/playback/waypoints/WaypointAnimatorPreset.h"

#include <limits>

#include "engine/motion/AnimationClip.h"
#include "game/playback/waypoints/AnimatorParameterSetters.h"

using namespace Engine;

namespace Kelmar {

void Level::WaypointPreviewPose::Describe(TypeBuilder<WaypointPreviewPose>& type) {
    type.Field<&WaypointPreviewPose::_priority>("_priority")
        .Field<&WaypointPreviewPose::_previewAnimClip>("_previewAnimClip")
        .Field<&WaypointPreviewPose::_previewPoseNormalizedTime>("_previewPoseNormalizedTime");
}
float Level::WaypointPreviewPose::Priority() const { return IsValid() ? _priority : std::numeric_limits<float>::lowest(); }

void Level::WaypointAnimatorPreset::Describe(TypeBuilder<WaypointAnimatorPreset>& type) {
    type.Base<DataAsset>()
        .Field<&WaypointAnimatorPreset::_AnimatorEvents>("_AnimatorEvents")
        .Field<&WaypointAnimatorPreset::_previewPose>("_previewPose")
        .Field<&WaypointAnimatorPreset::_allowJumps>("_allowJumps")
        .Field<&WaypointAnimatorPreset::_isVerticalMovement>("_isVerticalMovement")
        .Field<&WaypointAnimatorPreset::_isStableBefore>("_isStableBefore")
        .Field<&WaypointAnimatorPreset::_isStableAfter>("_isStableAfter")
        .Field<&WaypointAnimatorPreset::_holdDuration>("_holdDuration");
}

void Definitions::Waypoints::WaypointAnimatorPresetProvider::Describe(TypeBuilder<WaypointAnimatorPresetProvider>& type) {
    type.Base<DataAsset>().Field<&WaypointAnimatorPresetProvider::_Definitions>("_Definitions");
}

}  // namespace Kelmar
