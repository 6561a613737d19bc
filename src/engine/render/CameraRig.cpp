#include "engine/render/CameraRig.h"

#include <utility>

#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float CutDistance = 30;  // in world units; the camera jumps over larger distances instead of moving smoothly

struct EnabledCameras {
    std::vector<CameraRig*> Rigs;
    std::vector<VirtualCamera*> VirtualCameras;
    long LastPriorityOrder = 0;
};
EnabledCameras& Enabled() {
    static constinit Resettable<EnabledCameras> state;
    return *state;
}

// Returns smooth noise between -1 and 1. There is one random number for each unit of `time`, and the values between them are interpolated.
float Noise(float time, std::uint32_t seed) {
    // The same index always gets the same random number.
    const auto randomNumber = [seed](std::int64_t index) {
        std::uint32_t hash = static_cast<std::uint32_t>(index) * 0x9E3779B9u + seed;
        hash = (hash ^ (hash >> 15)) * 0x2C1B3C6Du;
        hash = (hash ^ (hash >> 12)) * 0x297A2D39u;
        return static_cast<float>(hash >> 8) / 8388608.f - 1;  // maps 24 bits to -1..1
    };

    const float wholeTime = std::floor(time);
    const auto index = static_cast<std::int64_t>(wholeTime);
    return Math::Lerp(randomNumber(index), randomNumber(index + 1), Math::SmoothStep(0, 1, time - wholeTime));
}

}  // namespace

// ---- CameraRig

void CameraRig::Describe(TypeBuilder<CameraRig>& type) { type.Base<Component>().Field<&CameraRig::_BlendSeconds>("_BlendSeconds"); }

void CameraRig::OnEnable() { Enabled().Rigs.push_back(this); }
void CameraRig::OnDisable() { std::erase(Enabled().Rigs, this); }

void CameraRig::MoveAll(float delta, float unscaledDelta) {
    for (CameraRig* rig : Enabled().Rigs) rig->Move(delta, unscaledDelta);
}

void CameraRig::Move(float delta, float unscaledDelta) {
    VirtualCamera* selected = FindHighestPriority();
    const Camera* camera = Get<Camera>();
    if (!selected || !camera) return;
    FollowVirtualCamera(*selected, *camera, delta, unscaledDelta);
    if (_blendProgress < 1) AdvanceBlend(unscaledDelta);

    Vec3 position = _shownPose.Position;
    CameraNoise* noise = selected->Get<CameraNoise>();
    if (noise && noise->IsEnabled()) position += _shownPose.Rotation * Vec3(noise->NextOffset(unscaledDelta), 0);
    GetTransform().SetPosition(position);
    GetTransform().SetRotation(_shownPose.Rotation);
}

VirtualCamera* CameraRig::FindHighestPriority() {
    const std::vector<VirtualCamera*>& candidates = Enabled().VirtualCameras;
    const auto hasLowerPriority = [](const VirtualCamera* a, const VirtualCamera* b) {
        return std::pair(a->_Priority, a->_priorityOrder) < std::pair(b->_Priority, b->_priorityOrder);
    };
    const auto highest = std::max_element(candidates.begin(), candidates.end(), hasLowerPriority);
    return highest == candidates.end() ? nullptr : *highest;
}

void CameraRig::FollowVirtualCamera(VirtualCamera& selected, const Camera& camera, float delta, float unscaledDelta) {
    const bool isChanged = _current != Ref(&selected);
    if (isChanged || selected._skipsNextBlend) selected._hasFraming = false;
    const CameraPose goalPose = selected.UpdatePose(camera, delta, unscaledDelta);

    if (isChanged) {
        BeginBlend(goalPose);
    } else if (glm::distance(goalPose.Position, _goalPose.Position) > CutDistance) {
        _blendProgress = 1;
    }
    if (std::exchange(selected._skipsNextBlend, false)) _blendProgress = 1;
    _current = &selected;
    _goalPose = goalPose;
    _shownPose = goalPose;
}

// Begins a blend to another virtual camera. Jumps instead if there was no virtual camera before or the distance is large.
void CameraRig::BeginBlend(const CameraPose& goalPose) {
    _blendStartOffset = {_shownPose.Position - goalPose.Position, _shownPose.Rotation * glm::inverse(goalPose.Rotation)};
    const bool isFirst = !_current;
    const bool isJump = isFirst || glm::length(_blendStartOffset.Position) > CutDistance;
    _blendProgress = isJump ? 1 : 0;
}

// Moves _shownPose away from the goal by a part of _blendStartOffset. This part shrinks to 0 during the blend.
void CameraRig::AdvanceBlend(float unscaledDelta) {
    _blendProgress = _BlendSeconds > 0 ? std::min(_blendProgress + unscaledDelta / _BlendSeconds, 1.f) : 1;
    const float remaining = 1 - Math::SmoothStep(0, 1, _blendProgress);
    _shownPose.Position += _blendStartOffset.Position * remaining;
    _shownPose.Rotation = Math::Slerp(Quat(1, 0, 0, 0), _blendStartOffset.Rotation, remaining) * _goalPose.Rotation;
}

// ---- VirtualCamera

void VirtualCamera::Describe(TypeBuilder<VirtualCamera>& type) {
    type.Base<Component>().Field<&VirtualCamera::_Priority>("_Priority").Field<&VirtualCamera::_Group>("_Group");
}

void VirtualCamera::OnEnable() {
    _priorityOrder = ++Enabled().LastPriorityOrder;
    Enabled().VirtualCameras.push_back(this);
}
void VirtualCamera::OnDisable() { std::erase(Enabled().VirtualCameras, this); }

void VirtualCamera::SetPriority(int priority) {
    _Priority = priority;
    _priorityOrder = ++Enabled().LastPriorityOrder;
}

CameraPose VirtualCamera::UpdatePose(const Camera& camera, float delta, float unscaledDelta) {
    const CameraPose ownPose{GetTransform().Position(), GetTransform().Rotation()};

    // Without members to frame, use the pose of the object.
    TargetGroup::Box group;
    if (!_Group || !_Group->TryGetBounds(ownPose.Rotation, group)) return ownPose;

    const float aspect = std::max(camera.Aspect(), 0.01f);
    MoveFramingTowards(FramingFor(group, aspect), delta, unscaledDelta);

    // Compute the distance at which the camera shows the width of the view.
    const float viewWidth = _framing.ViewWidth * (1 - _extraZoom);
    const float distance = viewWidth / (2 * std::tan(glm::radians(camera.FieldOfView()) / 2) * aspect);

    // The framing is smoothed, but the position of the first member is not. Otherwise, a running hero would get ahead of the camera.
    const float x = group.FirstMember.x + _framing.OffsetX;
    const float y = _framing.GroupCenterY + (0.5f - _framing.ScreenY) * viewWidth / aspect;
    return {ownPose.Rotation * Vec3(x, y, group.FirstMember.z - distance), ownPose.Rotation};
}

// Returns the height at which the center of a group should appear on the screen. This is about a third, unless the group would then leave
// the range from `lowest` to `highest`. All values are fractions of the screen's height.
static float GroupCenterOnScreen(float groupHeight, float lowest, float highest) {
    constexpr float UsualCenter = 0.34f;
    const float lowestCenter = lowest + groupHeight / 2, highestCenter = highest - groupHeight / 2;
    const bool fits = lowestCenter < highestCenter;
    return fits ? Math::Clamp(UsualCenter, lowestCenter, highestCenter) : (lowestCenter + highestCenter) / 2;
}

// If a group fits, it is placed between these fractions of the screen's height.
static constexpr float LowestOnScreen = 0.17f, HighestOnScreen = 0.76f;
static constexpr float HeadHeight = 1.2f;  // free space above the bounds of a group, in world units, so that heads are not cut off

// Chooses the width of the view so that the group fits into it, within limits.
float VirtualCamera::ViewWidthFor(Vec2 groupSize, float aspect) const {
    constexpr float MinViewWidth = 7.6f, MaxViewWidth = 12.7f;
    constexpr float MaxViewHeight = 22.5f;  // on wide screens, the view may exceed MaxViewWidth until it has this height
    constexpr float GroupMargin = 0.6f;     // added to the width that the group needs
    const float widthForHeight = (groupSize.y + HeadHeight) * aspect / (HighestOnScreen - LowestOnScreen);
    const float neededWidth = std::max(groupSize.x, widthForHeight) + GroupMargin;
    float maxWidth = std::max(MaxViewWidth, MaxViewHeight * aspect);
    if (_fitsWholeGroup) maxWidth = std::max(maxWidth, neededWidth);
    return Math::Clamp(neededWidth, MinViewWidth, maxWidth);
}

VirtualCamera::Framing VirtualCamera::FramingFor(const TargetGroup::Box& group, float aspect) const {
    constexpr float HeroMargin = 1.6f;  // smallest distance of the first member from the left and right border, without extra zoom
    const Vec2 size = group.Max - group.Min;
    Framing framing;
    framing.ViewWidth = ViewWidthFor(size, aspect);

    // Center the group, but keep the first member away from the left and right border.
    const float maxOffsetX = framing.ViewWidth / 2 - HeroMargin;
    const Vec2 groupCenter = (group.Min + group.Max) / 2.f;
    framing.OffsetX = Math::Clamp(groupCenter.x - group.FirstMember.x, -maxOffsetX, maxOffsetX);
    framing.GroupCenterY = groupCenter.y;

    // Choose the height at which the center of the group appears on the screen.
    const auto toScreenFraction = [&](float height) { return height * aspect / framing.ViewWidth; };
    framing.ScreenY = GroupCenterOnScreen(toScreenFraction(size.y), LowestOnScreen, HighestOnScreen - toScreenFraction(HeadHeight));
    return framing;
}

// Exponential smoothing: after `seconds`, the value has covered about 63 % of the distance to its goal.
static void MoveSmoothly(float& value, float goal, float seconds, float elapsed) {
    value = value + (goal - value) * (1 - std::exp(-elapsed / seconds));
}

void VirtualCamera::MoveFramingTowards(const Framing& goal, float delta, float unscaledDelta) {
    // Move to the goal at once if it is the first framing or the group has jumped far up or down.
    const bool hasGroupJumped = std::abs(goal.GroupCenterY - _framing.GroupCenterY) > CutDistance;
    const bool isJump = !_hasFraming || hasGroupJumped;
    _hasFraming = true;
    if (isJump) {
        _framing = goal;
        return;
    }

    constexpr float SlowSeconds = 0.3f, FastSeconds = 0.15f;
    // The view widens in unscaled time and narrows in scaled time, so that it shows new members quickly even in slow motion. If the whole
    // group has to fit, the view widens twice as fast.
    const float wideningDelta = _fitsWholeGroup ? 2 * unscaledDelta : unscaledDelta;
    const bool movesOutwards = std::abs(goal.OffsetX) > std::abs(_framing.OffsetX);
    const bool isWidening = goal.ViewWidth > _framing.ViewWidth;
    MoveSmoothly(_framing.OffsetX, goal.OffsetX, SlowSeconds, movesOutwards ? wideningDelta : delta);
    MoveSmoothly(_framing.ViewWidth, goal.ViewWidth, SlowSeconds, isWidening ? wideningDelta : delta);
    MoveSmoothly(_framing.GroupCenterY, goal.GroupCenterY, FastSeconds, unscaledDelta);
    MoveSmoothly(_framing.ScreenY, goal.ScreenY, SlowSeconds, unscaledDelta);
}

// ---- CameraNoise

void CameraNoise::Describe(TypeBuilder<CameraNoise>& type) {
    type.Base<Component>().Field<&CameraNoise::_Amplitude>("_Amplitude").Field<&CameraNoise::_FrequencyGain>("_FrequencyGain");
}

Vec2 CameraNoise::NextOffset(float unscaledDelta) {
    constexpr float ChangesPerSecond = 25;
    constexpr float MaxPhase = 65536;  // at this value, the phase restarts at 0; larger floats are less precise
    constexpr std::uint32_t SeedX = 1, SeedY = 77;
    if (_amplitudeGain == 0) return Vec2(0);
    _phase = std::fmod(_phase + unscaledDelta * ChangesPerSecond * _FrequencyGain, MaxPhase);
    return Vec2(Noise(_phase, SeedX), Noise(_phase, SeedY)) * (_amplitudeGain * _Amplitude);
}

}  // namespace Engine
