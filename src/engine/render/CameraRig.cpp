#include "engine/render/CameraRig.h"

#include <utility>

#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float CutDistance = 30;

struct Cameras {
    std::vector<CameraRig*> Rigs;
    std::vector<VirtualCamera*> Virtual;
    long LastPriorityOrder = 0;
};
Cameras& Enabled() {
    static constinit ProcessState<Cameras> state;
    return *state;
}

// Smooth noise between -1 and 1. A sine would seem to stand still if a frame took as long as its period.
float Noise(float t, std::uint32_t seed) {
    auto valueAt = [seed](std::int64_t step) {
        std::uint32_t h = static_cast<std::uint32_t>(step) * 0x9E3779B9u + seed;
        h = (h ^ (h >> 15)) * 0x2C1B3C6Du;
        h = (h ^ (h >> 12)) * 0x297A2D39u;
        return static_cast<float>(h >> 8) / 8388608.f - 1;
    };
    const float whole = std::floor(t);
    return Math::Lerp(valueAt(static_cast<std::int64_t>(whole)), valueAt(static_cast<std::int64_t>(whole) + 1),
                      Math::SmoothStep(0, 1, t - whole));
}

}  // namespace

// ---- CameraRig

void CameraRig::Describe(TypeBuilder<CameraRig>& type) { type.Base<Component>().Field<&CameraRig::_BlendSeconds>("_BlendSeconds"); }

void CameraRig::OnEnable() { Enabled().Rigs.push_back(this); }
void CameraRig::OnDisable() { std::erase(Enabled().Rigs, this); }

void CameraRig::MoveAll(float delta, float realDelta) {
    for (CameraRig* rig : Enabled().Rigs) rig->Move(delta, realDelta);
}

void CameraRig::Move(float delta, float realDelta) {
    const std::vector<VirtualCamera*>& candidates = Enabled().Virtual;
    const auto best = std::max_element(candidates.begin(), candidates.end(), [](const VirtualCamera* a, const VirtualCamera* b) {
        return std::pair(a->_Priority, a->_priorityOrder) < std::pair(b->_Priority, b->_priorityOrder);
    });
    const Camera* camera = Get<Camera>();
    if (best == candidates.end() || !camera) return;
    VirtualCamera& winner = **best;

    const bool isFirst = !_current, isChanged = _current != Ref(&winner);
    if (isChanged || winner._skipsNextBlend) winner._hasFraming = false;
    const CameraPose goal = winner.UpdatePose(*camera, delta, realDelta);

    // Begin a blend if the virtual camera has changed, or cut over a large distance.
    if (isChanged) {
        _blendOffset = {_shown.Position - goal.Position, _shown.Rotation * glm::inverse(goal.Rotation)};
        const bool isCut = isFirst || glm::length(_blendOffset.Position) > CutDistance;
        _blendProgress = isCut ? 1 : 0;
    } else if (glm::distance(goal.Position, _goal.Position) > CutDistance) {
        _blendProgress = 1;
    }
    if (std::exchange(winner._skipsNextBlend, false)) _blendProgress = 1;
    _current = &winner;
    _goal = _shown = goal;

    if (_blendProgress < 1) {
        _blendProgress = _BlendSeconds > 0 ? std::min(_blendProgress + realDelta / _BlendSeconds, 1.f) : 1;
        const float remaining = 1 - Math::SmoothStep(0, 1, _blendProgress);
        _shown.Position += _blendOffset.Position * remaining;
        _shown.Rotation = Math::Slerp(Quat(1, 0, 0, 0), _blendOffset.Rotation, remaining) * goal.Rotation;
    }

    Vec3 position = _shown.Position;
    if (CameraNoise* noise = winner.Get<CameraNoise>(); noise && noise->IsEnabled()) {
        const Vec2 offset = noise->NextOffset(realDelta);
        position += _shown.Rotation * Vec3(offset, 0);
    }
    GetTransform().SetPosition(position);
    GetTransform().SetRotation(_shown.Rotation);
}

// ---- VirtualCamera

void VirtualCamera::Describe(TypeBuilder<VirtualCamera>& type) {
    type.Base<Component>().Field<&VirtualCamera::_Priority>("_Priority").Field<&VirtualCamera::_Group>("_Group");
}

void VirtualCamera::OnEnable() {
    _priorityOrder = ++Enabled().LastPriorityOrder;
    Enabled().Virtual.push_back(this);
}
void VirtualCamera::OnDisable() { std::erase(Enabled().Virtual, this); }

void VirtualCamera::SetPriority(int priority) {
    _Priority = priority;
    _priorityOrder = ++Enabled().LastPriorityOrder;
}

// Returns where on the screen the center of a group should be, from 0 (bottom) to 1: at a third of the height, unless the group would leave
// the range from `lowest` to `highest` then. `height` is that of the group. All values are fractions of the screen's height.
static float CenterOnScreen(float height, float lowest, float highest) {
    constexpr float Usual = 0.34f;
    const float low = lowest + height / 2, high = highest - height / 2;
    return low < high ? Math::Clamp(Usual, low, high) : (low + high) / 2;
}

CameraPose VirtualCamera::UpdatePose(const Camera& camera, float delta, float realDelta) {
    constexpr float Margin = 0.6f, NarrowestView = 7.6f, WidestView = 12.7f;
    constexpr float TallestView = 22.5f;              // on wide screens, the view may be wider than WidestView up to this height
    constexpr float HeroMargin = 1.6f;                // distance of the hero from the left and right border
    constexpr float Lowest = 0.17f, Highest = 0.76f;  // the range for the group, in fractions of the screen's height
    constexpr float HeadHeight = 1.2f;                // heads stick out of the group's box by this much
    constexpr float SideSeconds = 0.3f, HeightSeconds = 0.15f;
    const CameraPose ownPose{GetTransform().Position(), GetTransform().Rotation()};
    TargetGroup::Box box;
    if (!_Group || !_Group->TryGetBounds(ownPose.Rotation, box)) return ownPose;

    // The framing that suits the group.
    const float aspect = std::max(camera.Aspect(), 0.01f);
    const Vec2 size = box.Max - box.Min;
    const float needed = std::max(size.x, (size.y + HeadHeight) * aspect / (Highest - Lowest)) + Margin;
    float widest = std::max(WidestView, TallestView * aspect);
    if (_fitsWholeGroup) widest = std::max(widest, needed);
    const float width = Math::Clamp(needed, NarrowestView, widest);
    const float longestLead = width / 2 - HeroMargin;
    const float lead = Math::Clamp((box.Min.x + box.Max.x) / 2 - box.First.x, -longestLead, longestLead);
    const float centerY = (box.Min.y + box.Max.y) / 2;
    const float screenY = CenterOnScreen(size.y * aspect / width, Lowest, Highest - HeadHeight * aspect / width);

    // The current framing approaches it.
    const bool isNew = !_hasFraming || std::abs(centerY - _centerY) > CutDistance;
    _hasFraming = true;
    auto approach = [isNew](float& value, float goal, float seconds, float time) {
        value = isNew ? goal : value + (goal - value) * (1 - std::exp(-time / seconds));
    };
    // The view widens in real time, so that new members come into view soon even in slow motion. It narrows in scaled time, so that slow
    // motion does not cut off the dying.
    const float wideningTime = _fitsWholeGroup ? 2 * realDelta : realDelta;
    approach(_lead, lead, SideSeconds, std::abs(lead) > std::abs(_lead) ? wideningTime : delta);
    approach(_width, width, SideSeconds, width > _width ? wideningTime : delta);
    approach(_centerY, centerY, HeightSeconds, realDelta);
    approach(_screenY, screenY, SideSeconds, realDelta);

    const float shownWidth = _width * (1 - _extraZoom);
    const float distance = shownWidth / (2 * std::tan(glm::radians(camera.FieldOfView()) / 2) * aspect);
    // The position of the hero is not smoothed, or he would run ahead of the camera.
    const Vec3 position(box.First.x + _lead, _centerY + (0.5f - _screenY) * shownWidth / aspect, box.First.z - distance);
    return {ownPose.Rotation * position, ownPose.Rotation};
}

// ---- CameraNoise

void CameraNoise::Describe(TypeBuilder<CameraNoise>& type) {
    type.Base<Component>().Field<&CameraNoise::_Amplitude>("_Amplitude").Field<&CameraNoise::_FrequencyGain>("_FrequencyGain");
}

Vec2 CameraNoise::NextOffset(float realDelta) {
    constexpr float ChangesPerSecond = 25;
    if (_amplitudeGain == 0) return Vec2(0);
    _phase = std::fmod(_phase + realDelta * ChangesPerSecond * _FrequencyGain, 65536.f);
    return Vec2(Noise(_phase, 1), Noise(_phase, 77)) * (_amplitudeGain * _Amplitude);
}

}  // namespace Engine
