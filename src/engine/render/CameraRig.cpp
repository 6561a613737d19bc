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
    long Raised = 0;
};
Cameras& Enabled() {
    static constinit ProcessState<Cameras> state;
    return *state;
}

// A value between -1 and 1 that wanders with t. Not a wave: a frame as long as its period would see it stand still.
float Wander(float t, std::uint32_t seed) {
    auto at = [seed](std::int64_t step) {
        std::uint32_t h = static_cast<std::uint32_t>(step) * 0x9E3779B9u + seed;
        h = (h ^ (h >> 15)) * 0x2C1B3C6Du;
        h = (h ^ (h >> 12)) * 0x297A2D39u;
        return static_cast<float>(h >> 8) / 8388608.f - 1;
    };
    const float whole = std::floor(t);
    return Math::Lerp(at(static_cast<std::int64_t>(whole)), at(static_cast<std::int64_t>(whole) + 1), Math::SmoothStep(0, 1, t - whole));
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
        return std::pair(a->_Priority, a->_raised) < std::pair(b->_Priority, b->_raised);
    });
    const Camera* camera = Get<Camera>();
    if (best == candidates.end() || !camera) return;
    VirtualCamera& winner = **best;

    const bool isFirst = !_winner, isOther = _winner != Ref(&winner);
    if (isOther || winner._isCutTo) winner._hasFraming = false;
    const CameraPose goal = winner.PoseFor(*camera, delta, realDelta);
    if (isOther) {
        _blended = isFirst ? 1 : 0;
        _lead = {_shown.Position - goal.Position, _shown.Rotation * glm::inverse(goal.Rotation)};
        if (glm::length(_lead.Position) > CutDistance) _blended = 1;
    } else if (glm::distance(goal.Position, _goal.Position) > CutDistance) {
        _blended = 1;
    }
    if (std::exchange(winner._isCutTo, false)) _blended = 1;
    _winner = &winner;
    _goal = _shown = goal;

    if (_blended < 1) {
        _blended = _BlendSeconds > 0 ? std::min(_blended + realDelta / _BlendSeconds, 1.f) : 1;
        const float left = 1 - Math::SmoothStep(0, 1, _blended);
        _shown.Position += _lead.Position * left;
        _shown.Rotation = Math::Slerp(Quat(1, 0, 0, 0), _lead.Rotation, left) * goal.Rotation;
    }

    Vec3 place = _shown.Position;
    if (CameraNoise* noise = winner.Get<CameraNoise>(); noise && noise->IsEnabled()) {
        const Vec2 swing = noise->Swing(realDelta);
        place += _shown.Rotation * Vec3(swing, 0);
    }
    GetTransform().SetPosition(place);
    GetTransform().SetRotation(_shown.Rotation);
}

// ---- VirtualCamera

void VirtualCamera::Describe(TypeBuilder<VirtualCamera>& type) {
    type.Base<Component>().Field<&VirtualCamera::_Priority>("_Priority").Field<&VirtualCamera::_Group>("_Group");
}

void VirtualCamera::OnEnable() {
    _raised = ++Enabled().Raised;
    Enabled().Virtual.push_back(this);
}
void VirtualCamera::OnDisable() { std::erase(Enabled().Virtual, this); }

void VirtualCamera::SetPriority(int priority) {
    _Priority = priority;
    _raised = ++Enabled().Raised;
}

// Where on the screen the middle of a group stands that fills such a part of its height: a third up, unless it would leave the part
// between what lies above and below the view.
static float MiddleFor(float share, float lowest, float highest) {
    constexpr float Usual = 0.34f;
    const float low = lowest + share / 2, high = highest - share / 2;
    return low < high ? Math::Clamp(Usual, low, high) : (low + high) / 2;
}

CameraPose VirtualCamera::PoseFor(const Camera& camera, float delta, float realDelta) {
    constexpr float Margin = 0.6f, NarrowestView = 7.6f, WidestView = 12.7f;
    constexpr float TallestView = 22.5f;              // a wide screen shows as much, and more than the widest view
    constexpr float HeroMargin = 1.6f;                // to the left and right border
    constexpr float Lowest = 0.17f, Highest = 0.76f;  // parts of its height
    constexpr float Heads = 1.2f;                     // rise out of the group's box
    constexpr float SideSeconds = 0.3f, HeightSeconds = 0.15f;
    const CameraPose own{GetTransform().Position(), GetTransform().Rotation()};
    TargetGroup::Box box;
    if (!_Group || !_Group->Enclose(own.Rotation, box)) return own;

    const float aspect = std::max(camera.Aspect(), 0.01f);
    const Vec2 size = box.Max - box.Min;
    const float needed = std::max(size.x, (size.y + Heads) * aspect / (Highest - Lowest)) + Margin;
    const float widest = std::max(WidestView, TallestView * aspect);
    const float width = Math::Clamp(needed, NarrowestView, _showsAll ? std::max(needed, widest) : widest);
    const float room = width / 2 - HeroMargin;
    const float lead = Math::Clamp((box.Min.x + box.Max.x) / 2 - box.First.x, -room, room);
    const float height = (box.Min.y + box.Max.y) / 2;
    const float middle = MiddleFor(size.y * aspect / width, Lowest, Highest - Heads * aspect / width);
    const bool isNew = !std::exchange(_hasFraming, true) || std::abs(height - _height) > CutDistance;
    // The hero's own run is never smoothed: it would leave him ahead of the camera.
    auto approach = [isNew](float& value, float goal, float seconds, float time) {
        value = isNew ? goal : value + (goal - value) * (1 - std::exp(-time / seconds));
    };
    // Slow motion must not keep newcomers out of the picture, nor take the dying out of it at once.
    const float coming = _showsAll ? 2 * realDelta : realDelta;
    approach(_lead, lead, SideSeconds, std::abs(lead) > std::abs(_lead) ? coming : delta);
    approach(_width, width, SideSeconds, width > _width ? coming : delta);
    approach(_height, height, HeightSeconds, realDelta);
    approach(_middle, middle, SideSeconds, realDelta);

    const float shown = _width * (1 - _closeness), distance = shown / (2 * std::tan(glm::radians(camera.FieldOfView()) / 2) * aspect);
    const Vec3 place(box.First.x + _lead, _height + (0.5f - _middle) * shown / aspect, box.First.z - distance);
    return {own.Rotation * place, own.Rotation};
}

// ---- CameraNoise

void CameraNoise::Describe(TypeBuilder<CameraNoise>& type) {
    type.Base<Component>().Field<&CameraNoise::_Amplitude>("_Amplitude").Field<&CameraNoise::_FrequencyGain>("_FrequencyGain");
}

Vec2 CameraNoise::Swing(float realDelta) {
    constexpr float SwingsPerSecond = 25;
    if (_amplitudeGain == 0) return Vec2(0);
    _phase = std::fmod(_phase + realDelta * SwingsPerSecond * _FrequencyGain, 65536.f);
    return Vec2(Wander(_phase, 1), Wander(_phase, 77)) * (_amplitudeGain * _Amplitude);
}

}  // namespace Engine
