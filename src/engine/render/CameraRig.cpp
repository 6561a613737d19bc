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

// Returns a random number between -1 and 1. The same index always gets the same number.
float RandomAt(std::int64_t index, std::uint32_t seed) {
    std::uint32_t hash = static_cast<std::uint32_t>(index) * 0x9E3779B9u + seed;
    hash = (hash ^ (hash >> 15)) * 0x2C1B3C6Du;
    hash = (hash ^ (hash >> 12)) * 0x297A2D39u;
    return static_cast<float>(hash >> 8) / 8388608.f - 1;  // maps 24 bits to -1..1
}

// Returns smooth noise between -1 and 1. There is one random number for each unit of `time`, and the values between them are interpolated.
float Noise(float time, std::uint32_t seed) {
    const float wholeTime = std::floor(time);
    const auto index = static_cast<std::int64_t>(wholeTime);
    const float progress = Math::SmoothStep(0, 1, time - wholeTime);
    return Math::Lerp(RandomAt(index, seed), RandomAt(index + 1, seed), progress);
}

}  // namespace

// ---- CameraRig

void CameraRig::Describe(TypeBuilder<CameraRig>& type) { type.Base<Component>().Field<&CameraRig::_BlendSeconds>("_BlendSeconds"); }

void CameraRig::OnEnable() { Enabled().Rigs.push_back(this); }
void CameraRig::OnDisable() { std::erase(Enabled().Rigs, this); }

void CameraRig::UpdateAll(float unscaledDeltaTime) {
    for (CameraRig* rig : Enabled().Rigs) rig->Update(unscaledDeltaTime);
}

void CameraRig::Update(float unscaledDeltaTime) {
    VirtualCamera* selected = FindHighestPriority();
    const Camera* camera = Get<Camera>();
    if (!selected || !camera) return;
    FollowVirtualCamera(*selected, *camera, unscaledDeltaTime);
    if (_blendProgress < 1) AdvanceBlend(unscaledDeltaTime);

    GetTransform().SetPosition(_shownPose.Position + NextNoiseOffset(*selected, unscaledDeltaTime));
    GetTransform().SetRotation(_shownPose.Rotation);
}

// Returns how far the noise of the virtual camera shifts the position of the Camera.
Vec3 CameraRig::NextNoiseOffset(const VirtualCamera& selected, float unscaledDeltaTime) const {
    CameraNoise* noise = selected.Get<CameraNoise>();
    if (!noise || !noise->IsEnabled()) return Vec3(0);
    return _shownPose.Rotation * Vec3(noise->NextOffset(unscaledDeltaTime), 0);
}

VirtualCamera* CameraRig::FindHighestPriority() {
    const std::vector<VirtualCamera*>& candidates = Enabled().VirtualCameras;
    const auto hasLowerPriority = [](const VirtualCamera* a, const VirtualCamera* b) {
        return std::pair(a->_Priority, a->_priorityOrder) < std::pair(b->_Priority, b->_priorityOrder);
    };
    const auto highest = std::max_element(candidates.begin(), candidates.end(), hasLowerPriority);
    return highest == candidates.end() ? nullptr : *highest;
}

void CameraRig::FollowVirtualCamera(VirtualCamera& selected, const Camera& camera, float unscaledDeltaTime) {
    const bool hasSwitchedCamera = _current != Ref(&selected);
    const bool mustCut = std::exchange(selected._mustCut, false);
    if (hasSwitchedCamera || mustCut) selected._isFramingValid = false;  // the next framing is used without smoothing
    const CameraPose goalPose = selected.FollowGroup(camera, unscaledDeltaTime);

    // Blend to another virtual camera. End the blend if the Camera has to jump to its goal.
    if (hasSwitchedCamera) BeginBlend(goalPose);
    const bool hasGoalJumped = !hasSwitchedCamera && glm::distance(goalPose.Position, _goalPose.Position) > CutDistance;
    if (mustCut || hasGoalJumped) _blendProgress = 1;

    _current = &selected;
    _goalPose = goalPose;
    _shownPose = goalPose;  // during a blend, AdvanceBlend() then moves this pose away from the goal
}

// Begins a blend to another virtual camera. Jumps instead if there was no virtual camera before or the distance is large.
void CameraRig::BeginBlend(const CameraPose& goalPose) {
    _blendStartOffset = {_shownPose.Position - goalPose.Position, _shownPose.Rotation * glm::inverse(goalPose.Rotation)};
    const bool isFirst = !_current;
    const bool isJump = isFirst || glm::length(_blendStartOffset.Position) > CutDistance;
    _blendProgress = isJump ? 1 : 0;
}

// Moves _shownPose away from the goal by a part of _blendStartOffset. This part shrinks to 0 during the blend.
void CameraRig::AdvanceBlend(float unscaledDeltaTime) {
    _blendProgress = _BlendSeconds > 0 ? std::min(_blendProgress + unscaledDeltaTime / _BlendSeconds, 1.f) : 1;
    const float remaining = 1 - Math::SmoothStep(0, 1, _blendProgress);
    _shownPose.Position += _blendStartOffset.Position * remaining;
    _shownPose.Rotation = Math::Slerp(Quat(1, 0, 0, 0), _blendStartOffset.Rotation, remaining) * _goalPose.Rotation;
}

// ---- VirtualCamera

void VirtualCamera::Describe(TypeBuilder<VirtualCamera>& type) {
    type.Base<Component>()
        .Field<&VirtualCamera::_Priority>("_Priority")
        .Field<&VirtualCamera::_Group>("_Group")
        .Field<&VirtualCamera::_MaxTurn>("_MaxTurn");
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

// Exponential smoothing: after `smoothTime`, the value has covered about 63 % of the distance to its goal.
static void MoveSmoothly(float& value, float goal, float smoothTime, float deltaTime) {
    value = value + (goal - value) * (1 - std::exp(-deltaTime / smoothTime));
}

// Turns the camera towards the center of the group while this center is far to the side of the first member.
void VirtualCamera::UpdateTurn(const TargetGroup::GroupBounds& group, float maxTurn, float unscaledDeltaTime) {
    constexpr float MaxOffsetWithoutTurn = 1.3f, MinOffsetForFullTurn = 3.8f, SmoothTime = 0.25f;
    const float offset = (group.Min.x + group.Max.x) / 2 - group.FirstMemberPosition.x;
    const float turnRatio = (std::abs(offset) - MaxOffsetWithoutTurn) / (MinOffsetForFullTurn - MaxOffsetWithoutTurn);
    const float goal = std::copysign(Math::Clamp(turnRatio, 0.f, 1.f) * maxTurn, offset);
    if (_isFramingValid) {
        MoveSmoothly(_turn, goal, SmoothTime, unscaledDeltaTime);
    } else {
        _turn = goal;
    }
}

CameraPose VirtualCamera::FollowGroup(const Camera& camera, float unscaledDeltaTime) {
    const CameraPose objectPose{GetTransform().Position(), GetTransform().Rotation()};
    const std::optional<TargetGroup::GroupBounds> straightGroup = _Group ? _Group->FindBounds(objectPose.Rotation) : std::nullopt;
    if (!straightGroup) return objectPose;

    // Wide views turn less. Otherwise, their border would be almost parallel to the background and show where the background ends.
    const float aspect = std::max(camera.Aspect(), 0.01f);
    const float maxTurn = _MaxTurn / std::max(aspect, 1.f);
    UpdateTurn(*straightGroup, maxTurn, unscaledDeltaTime);
    const Quat rotation = glm::angleAxis(glm::radians(_turn), Vec3(0, 1, 0)) * objectPose.Rotation;
    const float borderSlope = std::tan(glm::radians(camera.FieldOfView()) / 2) * aspect;

    // Measure heights without the turn. Otherwise, they would change during a turn, because the camera looks slightly downwards.
    TargetGroup::GroupBounds group = *_Group->FindBounds(rotation, borderSlope);
    group.Min.y = straightGroup->Min.y;
    group.Max.y = straightGroup->Max.y;
    UpdateFraming(ComputeFraming(group, aspect), unscaledDeltaTime);
    const float viewWidth = _framing.ViewWidth * (1 - _extraZoom);
    const float distance = viewWidth / (2 * borderSlope);

    // The framing is smoothed, but the position of the first member is not. Otherwise, a running hero would get ahead of the camera.
    const Vec3 firstMember = group.FirstMemberPosition;
    const float groupCenterAboveFirst = _framing.GroupCenterY - straightGroup->FirstMemberPosition.y;
    const float viewCenterAboveGroup = (0.5f - _framing.GroupCenterScreenY) * viewWidth / aspect;  // in world units
    const Vec3 positionInView = firstMember + Vec3(_framing.OffsetX, groupCenterAboveFirst + viewCenterAboveGroup, -distance);
    return {rotation * positionInView, rotation};
}

// If a group fits, it is placed between these fractions of the screen's height.
static constexpr float LowestOnScreen = 0.17f, HighestOnScreen = 0.86f;
static constexpr float HeadHeight = 1.2f;  // free space above the bounds of a group, in world units, so that heads are not cut off

// Chooses the width of the view so that the group fits into it, within limits.
float VirtualCamera::ViewWidthFor(Vec2 groupSize, float aspect) const {
    constexpr float MinViewWidth = 6.4f, MaxViewWidth = 11;
    constexpr float MaxViewHeight = 20;  // on wide screens, the view may exceed MaxViewWidth until it has this height
    const float widthForHeight = (groupSize.y + HeadHeight) * aspect / (HighestOnScreen - LowestOnScreen);
    const float neededWidth = std::max(groupSize.x, widthForHeight);
    float maxWidth = std::max(MaxViewWidth, MaxViewHeight * aspect);
    if (_fitsWholeGroup) maxWidth = std::max(maxWidth, neededWidth);
    return Math::Clamp(neededWidth, MinViewWidth, maxWidth);
}

// Returns how far the center of the view is to the right of the first member. This centers the group, but keeps the first member away from
// the left and right border.
static float ChooseOffsetX(float groupCenterOffset, float viewWidth) {
    constexpr float HeroMargin = 1.2f;  // smallest distance of the first member from the border, without extra zoom
    const float maxOffset = viewWidth / 2 - HeroMargin;
    return Math::Clamp(groupCenterOffset, -maxOffset, maxOffset);
}

// Returns the height at which the center of a group should appear on the screen, as a fraction of the screen's height. This is about a
// quarter, unless the group would then leave the range from LowestOnScreen to HighestOnScreen.
static float ChooseGroupCenterScreenY(float groupHeight, float viewWidth, float aspect) {
    constexpr float UsualCenter = 0.26f;
    const auto toScreenFraction = [&](float height) { return height * aspect / viewWidth; };
    const float halfGroupHeight = toScreenFraction(groupHeight) / 2;
    const float lowestCenter = LowestOnScreen + halfGroupHeight;
    const float highestCenter = HighestOnScreen - toScreenFraction(HeadHeight) - halfGroupHeight;

    const bool fits = lowestCenter < highestCenter;
    return fits ? Math::Clamp(UsualCenter, lowestCenter, highestCenter) : (lowestCenter + highestCenter) / 2;
}

VirtualCamera::Framing VirtualCamera::ComputeFraming(const TargetGroup::GroupBounds& group, float aspect) const {
    const Vec2 groupSize = group.Max - group.Min;
    const Vec2 groupCenter = (group.Min + group.Max) / 2.f;
    const float viewWidth = ViewWidthFor(groupSize, aspect);
    return {
        .OffsetX = ChooseOffsetX(groupCenter.x - group.FirstMemberPosition.x, viewWidth),
        .ViewWidth = viewWidth,
        .GroupCenterY = groupCenter.y,
        .GroupCenterScreenY = ChooseGroupCenterScreenY(groupSize.y, viewWidth, aspect),
    };
}

void VirtualCamera::UpdateFraming(const Framing& goal, float unscaledDeltaTime) {
    const bool hasGroupJumped = std::abs(goal.GroupCenterY - _framing.GroupCenterY) > CutDistance;
    if (_isFramingValid && !hasGroupJumped) {
        SmoothFraming(goal, unscaledDeltaTime);
    } else {
        _framing = goal;
        _isFramingValid = true;
    }
}

void VirtualCamera::SmoothFraming(const Framing& goal, float unscaledDeltaTime) {
    // To show new members quickly, the view widens faster than it narrows. If the whole group has to fit, it widens twice as fast as usual.
    const float wideningSmoothTime = _fitsWholeGroup ? 0.07f : 0.14f;
    constexpr float SlowSmoothTime = 0.3f, FastSmoothTime = 0.15f;
    const bool isWidening = goal.ViewWidth > _framing.ViewWidth;
    const bool movesOutwards = std::abs(goal.OffsetX) > std::abs(_framing.OffsetX);

    MoveSmoothly(_framing.OffsetX, goal.OffsetX, movesOutwards ? wideningSmoothTime : SlowSmoothTime, unscaledDeltaTime);
    MoveSmoothly(_framing.ViewWidth, goal.ViewWidth, isWidening ? wideningSmoothTime : SlowSmoothTime, unscaledDeltaTime);
    MoveSmoothly(_framing.GroupCenterY, goal.GroupCenterY, FastSmoothTime, unscaledDeltaTime);
    MoveSmoothly(_framing.GroupCenterScreenY, goal.GroupCenterScreenY, SlowSmoothTime, unscaledDeltaTime);
}

// ---- CameraNoise

void CameraNoise::Describe(TypeBuilder<CameraNoise>& type) {
    type.Base<Component>().Field<&CameraNoise::_Amplitude>("_Amplitude").Field<&CameraNoise::_FrequencyGain>("_FrequencyGain");
}

Vec2 CameraNoise::NextOffset(float unscaledDeltaTime) {
    constexpr float ChangesPerSecond = 25;
    constexpr float MaxPhase = 65536;  // at this value, the phase restarts at 0; larger floats are less precise
    constexpr std::uint32_t SeedX = 1, SeedY = 77;
    if (_amplitudeGain == 0) return Vec2(0);
    _phase = std::fmod(_phase + unscaledDeltaTime * ChangesPerSecond * _FrequencyGain, MaxPhase);
    return Vec2(Noise(_phase, SeedX), Noise(_phase, SeedY)) * (_amplitudeGain * _Amplitude);
}

}  // namespace Engine
