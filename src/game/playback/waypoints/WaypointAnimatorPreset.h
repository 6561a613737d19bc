#pragma once
#include <memory>
#include <vector>

#include "engine/content/DataAsset.h"
#include "framework/data/FieldWrappers.h"

namespace Engine {
class AnimationClip;
}
namespace Kelmar::Animations {
class IAnimatorParameterSetter;
}

namespace Kelmar::Level {

class WaypointPreviewPose {  // the pose in which authoring tools show the hero at a waypoint
public:
    static void Describe(Engine::TypeBuilder<WaypointPreviewPose>& type);
    bool IsValid() const { return static_cast<bool>(_previewAnimClip); }
    float Priority() const;  // without a clip, lower than the priority of any pose with a clip
    Engine::Ref<Engine::AnimationClip> PreviewAnimClip() const { return _previewAnimClip; }
    float PreviewPoseNormalizedTime() const { return _previewPoseNormalizedTime; }

private:
    float _priority = 1;
    Engine::Ref<Engine::AnimationClip> _previewAnimClip;
    float _previewPoseNormalizedTime = 0;
};

// An animation that the hero plays at a waypoint.
class WaypointAnimatorPreset : public Engine::DataAsset {
public:
    using Setters = std::vector<std::shared_ptr<Animations::IAnimatorParameterSetter>>;
    static void Describe(Engine::TypeBuilder<WaypointAnimatorPreset>& type);

    const Setters& AnimatorEvents() const { return _AnimatorEvents; }
    const WaypointPreviewPose& PreviewPose() const { return _previewPose; }
    bool AllowJumps() const { return _allowJumps; }
    bool IsVerticalMovement() const { return _isVerticalMovement; }  // true if the hero falls to the next waypoint
    bool IsStableBefore() const { return _isStableBefore; }          // true if the hero can stop without playing the animation
    bool IsStableAfter() const { return _isStableAfter; }            // true if the hero can stop after the animation
    // Seconds until the hero leaves the waypoint. If the waypoint has several presets, the longest duration counts.
    float HoldDuration() const { return _holdDuration.IsToggled() ? _holdDuration.Field() : 0; }

private:
    Setters _AnimatorEvents;
    WaypointPreviewPose _previewPose;
    bool _allowJumps = true, _isVerticalMovement = false, _isStableBefore = true, _isStableAfter = true;
    Orvik::Utils::ToggleableField<float> _holdDuration{0, false};
};

}  // namespace Kelmar::Level

namespace Kelmar::Definitions::Waypoints {

class WaypointAnimatorPresetProvider : public Engine::DataAsset {  // lists the presets that authoring tools offer
public:
    static void Describe(Engine::TypeBuilder<WaypointAnimatorPresetProvider>& type);
    const std::vector<Engine::Ref<Level::WaypointAnimatorPreset>>& Definitions() const { return _Definitions; }

private:
    std::vector<Engine::Ref<Level::WaypointAnimatorPreset>> _Definitions;
};

}  // namespace Kelmar::Definitions::Waypoints
