#include "visuals/animation/TransformAnimatorUltimate.h"

#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Graphic.h"
#include "visuals/core/MathHelper.h"

using namespace Engine;
using Brindle::Framework::Core::Helpers::MathHelper;

namespace Brindle::Framework {

// ---- Settings

void TransformChannel::Describe(TypeBuilder<TransformChannel>& type) {
    type.Field<&TransformChannel::AdvancedTiming>("AdvancedTiming").Field<&TransformChannel::TimeSettings>("TimeSettings");
}
void RotationSettings::Describe(TypeBuilder<RotationSettings>& type) {
    type.Base<TransformChannel>()
        .Field<&RotationSettings::AngleSettings>("AngleSettings")
        .Field<&RotationSettings::AngleRange>("AngleRange")
        .Field<&RotationSettings::AngleShift>("AngleShift")
        .Field<&RotationSettings::ReverseRotation>("ReverseRotation")
        .Field<&RotationSettings::UseLocalSpace>("UseLocalSpace");
}
void ScaleSettings::Describe(TypeBuilder<ScaleSettings>& type) {
    type.Base<TransformChannel>()
        .Field<&ScaleSettings::_ScaleMode>("_ScaleMode")
        .Field<&ScaleSettings::ScaleRange>("ScaleRange")
        .Field<&ScaleSettings::ScaleRangeX>("ScaleRangeX")
        .Field<&ScaleSettings::ScaleRangeY>("ScaleRangeY");
}
void PositionSettings::RotationByDirectioan::Describe(TypeBuilder<RotationByDirectioan>& type) {
    type.Field<&RotationByDirectioan::MinimalDistance>("MinimalDistance")
        .Field<&RotationByDirectioan::FlipScaleY>("FlipScaleY")
        .Field<&RotationByDirectioan::InverseFlip>("InverseFlip");
}
void PositionSettings::PathEditor::Describe(TypeBuilder<PathEditor>& type) {
    type.Field<&PathEditor::Path>("Path").Field<&PathEditor::ContinueToStart>("ContinueToStart");
}
void PositionSettings::Describe(TypeBuilder<PositionSettings>& type) {
    type.Base<TransformChannel>()
        .Field<&PositionSettings::MoveMode>("MoveMode")
        .Field<&PositionSettings::_RotationByDirection>("_RotationByDirection")
        .Field<&PositionSettings::RotationSetting>("RotationSetting")
        .Field<&PositionSettings::_Shape>("_Shape")
        .Field<&PositionSettings::StartPosition>("StartPosition")
        .Field<&PositionSettings::Range>("Range")
        .Field<&PositionSettings::_StartPosition>("_StartPosition")
        .Field<&PositionSettings::_EndPosition>("_EndPosition")
        .Field<&PositionSettings::StartTransform>("StartTransform")
        .Field<&PositionSettings::EndTransform>("EndTransform")
        .Field<&PositionSettings::_PathEditor>("_PathEditor");
}

static Vec2 Lerp(Vec2 from, Vec2 to, float t) { return from + (to - from) * t; }

Vec2 PositionSettings::PositionAt(float t) const {
    const Vec2 half = Range * 0.5f, corner = StartPosition + Vec2(-half.x, half.y);
    switch (_Shape) {
        case Shape::Circle:
            return StartPosition + MathHelper::GetCirclePosition(half.x, half.y, t);
        case Shape::Rectangle:
            return corner + MathHelper::GetRectPosition(Range.x, Range.y, t);
        case Shape::RectangleUniform:
            return corner + MathHelper::GetRectPositionUniform(Range.x, Range.y, t);
        case Shape::Range:
            return Lerp(StartPosition - Range, StartPosition + half, t);
        case Shape::Position:
            return Lerp(_StartPosition, _EndPosition, t);
        case Shape::PositionByTransform:
            if (!StartTransform || !EndTransform) return Vec2(0);
            return Lerp(Vec2(StartTransform->LocalPosition()), Vec2(EndTransform->LocalPosition()), t);
        case Shape::Path:
            return MathHelper::GetLinePosition(_PathEditor.Path, t, _PathEditor.ContinueToStart);
    }
    return Vec2(0);
}

void TransformAction::Describe(TypeBuilder<TransformAction>& type) {
    type.Field<&TransformAction::Event>("Event")
        .Field<&TransformAction::Target>("Target")
        .Field<&TransformAction::ActionType>("ActionType")
        .Field<&TransformAction::Position>("Position")
        .Field<&TransformAction::Rotation>("Rotation")
        .Field<&TransformAction::Scale>("Scale")
        .Field<&TransformAction::AnimatorToReset>("AnimatorToReset")
        .Field<&TransformAction::AnimatorsPlay>("AnimatorsPlay")
        .Field<&TransformAction::AnimatorsStop>("AnimatorsStop")
        .Field<&TransformAction::AnimatorsToReset>("AnimatorsToReset")
        .Field<&TransformAction::Active>("Active");
}
void TransformAnimatorUltimate::Describe(TypeBuilder<TransformAnimatorUltimate>& type) {
    type.Base<UpdateInEditorCore>()
        .Field<&TransformAnimatorUltimate::Target>("Target")
        .Field<&TransformAnimatorUltimate::GlobalTimeSettings>("GlobalTimeSettings")
        .Field<&TransformAnimatorUltimate::Position>("Position")
        .Field<&TransformAnimatorUltimate::PositionSettings>("PositionSettings")
        .Field<&TransformAnimatorUltimate::Rotation>("Rotation")
        .Field<&TransformAnimatorUltimate::RotationSettings>("RotationSettings")
        .Field<&TransformAnimatorUltimate::Scale>("Scale")
        .Field<&TransformAnimatorUltimate::ScaleSettings>("ScaleSettings")
        .Field<&TransformAnimatorUltimate::Actions>("Actions");
}

// ---- Enabling and playing

namespace {

struct ScopedFlag {  // true until the end of the scope, also if a listener throws
    explicit ScopedFlag(bool& flag) : Flag(flag) { Flag = true; }
    ScopedFlag(const ScopedFlag&) = delete;
    ScopedFlag& operator=(const ScopedFlag&) = delete;
    ~ScopedFlag() { Flag = false; }
    bool& Flag;
};

}  // namespace

void TransformAnimatorUltimate::OnWake() {
    if (!Target) Target = &GetTransform();
    for (std::size_t i = Actions.size(); i > 0; --i) RegisterAction(i - 1);
}

void TransformAnimatorUltimate::OnEnable() {
    if (_isStarting) return;  // one of its actions has restarted this animator, directly or through another one
    const ScopedFlag starting(_isStarting);
    UpdateInEditorCore::OnEnable();
    for (TimeControler* timing :
         {&GlobalTimeSettings, &PositionSettings.TimeSettings, &ScaleSettings.TimeSettings, &RotationSettings.TimeSettings})
        timing->ProcessPlay();
    m_ActionEnable();
    if (GlobalTimeSettings._PlayMode == PlayMode::OnPlay)
        Stop();
    else
        OnUpdate();  // so that the first pose shows in this frame
}
void TransformAnimatorUltimate::ResetTimers() {
    if (IsActiveAndEnabled()) OnEnable();
}

void TransformAnimatorUltimate::Play() {
    if (Rotation) TimingOf(RotationSettings).ProcessPlay();
    if (Position) TimingOf(PositionSettings).ProcessPlay();
    if (Scale) TimingOf(ScaleSettings).ProcessPlay();
    // _isPlaying is already true if one of the actions below has called Play() again, directly or through another animator.
    if (_isPlaying || !(Rotation || Position || Scale)) return;
    const ScopedFlag playing(_isPlaying);
    m_ActionOnPlay();
}
void TransformAnimatorUltimate::Stop() {
    if (Rotation) TimingOf(RotationSettings).Stop();
    if (Position) TimingOf(PositionSettings).Stop();
    if (Scale) TimingOf(ScaleSettings).Stop();
}

// ---- Actions

template <class List, class Entry> static void AddIfMissing(List& list, const Entry& entry) {
    if (!list.Contains(entry)) list.Add(entry);
}
void TransformAnimatorUltimate::AddActionEnabled(Callback<void()> callback) { AddIfMissing(m_ActionEnable, callback); }
void TransformAnimatorUltimate::AddActionOnPlay(Callback<void()> callback) { AddIfMissing(m_ActionOnPlay, callback); }
void TransformAnimatorUltimate::AddActionAnimation(TransformAction::Targets target, StepCallback callback) {
    AddIfMissing(GlobalTimeSettings.Action(), callback);
    TransformChannel* const channels[] = {&PositionSettings, &RotationSettings, &ScaleSettings};
    AddIfMissing(channels[static_cast<std::size_t>(target)]->TimeSettings.Action(), callback);
}

bool TransformAnimatorUltimate::IsChannelEnabled(TransformAction::Targets target) const {
    if (target == TransformAction::Targets::Position) return Position;
    return target == TransformAction::Targets::Rotation ? Rotation : Scale;
}

static bool Matches(TransformAction::Events event, TimeControler::ActionTypes step) {
    using Events = TransformAction::Events;
    switch (step) {
        case TimeControler::ActionTypes::FirstTimeDelayStart:
            return event == Events::StartDelayFirstTime;
        case TimeControler::ActionTypes::ProgressStart:
            return event == Events::Start;
        case TimeControler::ActionTypes::ProgressCompleted:
            return event == Events::End;
        default:
            return false;
    }
}

void TransformAnimatorUltimate::RegisterAction(std::size_t index) {
    const auto process = [this, index] {
        if (index < Actions.size() && IsChannelEnabled(Actions[index].Target)) ProcessAction(Actions[index]);
    };
    const TransformAction& action = Actions[index];
    if (action.Event == TransformAction::Events::Enable)
        AddActionEnabled({this, process});
    else if (action.Event == TransformAction::Events::OnPlay)
        AddActionOnPlay({this, process});
    else
        AddActionAnimation(action.Target, {this, [event = action.Event, process](TimeControler::ActionTypes step) {
                                               if (Matches(event, step)) process();
                                           }});
}

static void SetRenderersEnabled(const SceneObject& object, bool withChildren, bool enabled) {
    std::vector<Graphic*> graphics;
    std::vector<Renderer*> renderers;
    if (withChildren) {
        object.GetAllInTree(graphics);
        object.GetAllInTree(renderers);
    } else {
        object.GetAll(graphics);
        if (auto* sprite = object.Get<SpriteRenderer>()) renderers.push_back(sprite);
    }
    for (Graphic* graphic : graphics) graphic->SetEnabled(enabled);
    for (Renderer* renderer : renderers) renderer->SetEnabled(enabled);
}

void TransformAnimatorUltimate::ProcessAction(const TransformAction& action) {
    using Types = TransformAction::ActionTypes;
    const auto forEach = [](const TransformAction::Animators& animators, void (TransformAnimatorUltimate::*operation)()) {
        for (const auto& animator : animators)
            if (animator) (animator.Get()->*operation)();
    };
    switch (action.ActionType) {
        case Types::Position:
            GetTransform().SetLocalPosition({action.Position, 0});
            break;
        case Types::Rotation:
            GetTransform().SetRotation(Math::FromEuler({0, 0, action.Rotation}));
            break;
        case Types::Scale:
            GetTransform().SetLocalScale({action.Scale, 0});
            break;
        case Types::Renderer:
        case Types::RendererWithChildrens:
            SetRenderersEnabled(GetSceneObject(), action.ActionType == Types::RendererWithChildrens, action.Active);
            break;
        case Types::ResetTimer:
            forEach(action.AnimatorToReset, &TransformAnimatorUltimate::ResetTimers);
            break;
        case Types::ResetAllTimersChildren: {
            std::vector<TransformAnimatorUltimate*> animators;
            if (action.AnimatorsToReset) action.AnimatorsToReset->GetAllInTree(animators);
            for (TransformAnimatorUltimate* animator : animators) animator->ResetTimers();
            break;
        }
        case Types::Play:
            forEach(action.AnimatorsPlay, &TransformAnimatorUltimate::Play);
            break;
        case Types::Stop:
            forEach(action.AnimatorsStop, &TransformAnimatorUltimate::Stop);
            break;
    }
    Log::Info("ProcessAction: " + std::string(NameOf(action.ActionType)));
}

// ---- Each frame

std::optional<float> TransformAnimatorUltimate::UpdateTiming(TransformChannel& channel, float globalValue) {
    if (!channel.AdvancedTiming) return globalValue;
    const float t = channel.TimeSettings.Update(GetDeltaTime());
    if (!channel.TimeSettings.IsLoopingProgressing()) return {};
    return t;
}

void TransformAnimatorUltimate::OnUpdate() {
    const float globalValue = GlobalTimeSettings.Update(GetDeltaTime());
    if (!Target) return;
    if (Rotation)
        if (const auto t = UpdateTiming(RotationSettings, globalValue)) ApplyRotation(*t);
    if (Scale)
        if (const auto t = UpdateTiming(ScaleSettings, globalValue)) ApplyScale(*t);
    if (Position) {
        if (!m_LastPositionHelper) m_LastPositionHelper = Target->LocalPosition();
        if (const auto t = UpdateTiming(PositionSettings, globalValue)) ApplyPosition(PositionSettings.PositionAt(*t));
    }
}

void TransformAnimatorUltimate::ApplyRotation(float t) {
    const Framework::RotationSettings& settings = RotationSettings;
    float angle = (settings.ReverseRotation ? -360.f : 360.f) * t;
    if (settings.AngleSettings) angle = Math::LerpUnclamped(settings.AngleRange.x, settings.AngleRange.y, t) + settings.AngleShift;
    const Quat rotation = Math::FromEuler({0, 0, angle});
    if (settings.UseLocalSpace)
        Target->SetLocalRotation(rotation);
    else
        Target->SetRotation(rotation);
}

void TransformAnimatorUltimate::ApplyScale(float t) {
    using Mode = Framework::ScaleSettings::ScaleMode;
    const auto lerp = [t](Vec2 range) { return Math::LerpUnclamped(range.x, range.y, t); };
    const Vec3 current = Target->LocalScale();
    const float uniform = lerp(ScaleSettings.ScaleRange), x = lerp(ScaleSettings.ScaleRangeX), y = lerp(ScaleSettings.ScaleRangeY);
    const float sign = _isFlipped ? -1.f : 1.f;
    switch (ScaleSettings._ScaleMode) {
        case Mode::Together:
            return Target->SetLocalScale({uniform, uniform * sign, uniform});
        case Mode::x:
            return Target->SetLocalScale({x, current.y, x});
        case Mode::y:
            return Target->SetLocalScale({current.x, y * sign, y});
        case Mode::Separately:
            return Target->SetLocalScale({x, y * sign, y});
    }
}

void TransformAnimatorUltimate::ApplyPosition(Vec2 position) {
    using Mode = Framework::PositionSettings::MoveModes;
    const Vec3 current = Target->LocalPosition();
    if (PositionSettings.MoveMode == Mode::Both) Target->SetLocalPosition({position, 0});
    if (PositionSettings.MoveMode == Mode::X) Target->SetLocalPosition({position.x, current.y, 0});
    if (PositionSettings.MoveMode == Mode::Y) Target->SetLocalPosition({current.x, position.y, 0});
    if (PositionSettings._RotationByDirection) RotateToDirection();
}

void TransformAnimatorUltimate::RotateToDirection() {
    const Framework::PositionSettings::RotationByDirectioan& settings = PositionSettings.RotationSetting;
    const Vec3 position = Target->LocalPosition(), last = *m_LastPositionHelper;
    if (glm::distance(Vec2(last), Vec2(position)) < settings.MinimalDistance) return;
    Target->SetRotation(MathHelper::RotationFromVectors(last, position, 0));
    if (settings.FlipScaleY) {
        const Vec3 scale = Target->LocalScale();
        _isFlipped = (Target->Rotation().z > 0) != settings.InverseFlip;
        Target->SetLocalScale({scale.x, _isFlipped ? -std::abs(scale.y) : std::abs(scale.y), scale.z});
    }
    m_LastPositionHelper = position;
}

}  // namespace Brindle::Framework
