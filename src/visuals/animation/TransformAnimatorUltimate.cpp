#include "visuals/animation/TransformAnimatorUltimate.h"

#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/ScopeExit.h"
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

static Vec2 LerpUnclamped(Vec2 from, Vec2 to, float t) { return from + (to - from) * t; }

Vec2 PositionSettings::PositionAt(float t) const {
    // StartPosition and Range are the centre and the size of the first four shapes.
    const Vec2 center = StartPosition;
    const Vec2 size = Range, halfSize = size * 0.5f;
    const Vec2 upperLeft = center + Vec2(-halfSize.x, halfSize.y);

    // _StartPosition and _EndPosition are the ends of the line that Shape::Position selects.
    const Vec2 &lineStart = _StartPosition, &lineEnd = _EndPosition;
    switch (_Shape) {
        case Shape::Circle:
            return center + MathHelper::GetCirclePosition(halfSize.x, halfSize.y, t);
        case Shape::Rectangle:
            return upperLeft + MathHelper::GetRectPosition(size.x, size.y, t);
        case Shape::RectangleUniform:
            return upperLeft + MathHelper::GetRectPositionUniform(size.x, size.y, t);
        case Shape::Range:  // a line that is not centred: it begins twice as far from the centre as it ends
            return LerpUnclamped(center - size, center + halfSize, t);
        case Shape::Position:
            return LerpUnclamped(lineStart, lineEnd, t);
        case Shape::PositionByTransform:
            if (!StartTransform || !EndTransform) return Vec2(0);
            return LerpUnclamped(Vec2(StartTransform->LocalPosition()), Vec2(EndTransform->LocalPosition()), t);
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

void TransformAnimatorUltimate::OnWake() {
    if (!Target) Target = &GetTransform();
    for (std::size_t i = Actions.size(); i > 0; --i) RegisterAction(i - 1);  // the last action runs first
}

void TransformAnimatorUltimate::OnEnable() {
    // An action may restart this animator while OnEnable() is running. Ignore such a call.
    if (_isStarting) return;
    const ScopedValue startingGuard(_isStarting, true);

    UpdateInEditorCore::OnEnable();
    GlobalTimeSettings.ProcessPlay();
    PositionSettings.TimeSettings.ProcessPlay();
    ScaleSettings.TimeSettings.ProcessPlay();
    RotationSettings.TimeSettings.ProcessPlay();
    m_ActionEnable();

    if (GlobalTimeSettings._PlayMode == PlayMode::OnPlay)
        Stop();  // until Play() is called
    else
        OnUpdate();  // shows the first pose already in this frame
}
void TransformAnimatorUltimate::ResetTimers() {
    if (IsActiveAndEnabled()) OnEnable();
}

void TransformAnimatorUltimate::Play() {
    // Play the timing of each enabled channel. TimingOf() returns the channel's own timing or the global one.
    if (Rotation) TimingOf(RotationSettings).ProcessPlay();
    if (Position) TimingOf(PositionSettings).ProcessPlay();
    if (Scale) TimingOf(ScaleSettings).ProcessPlay();

    // An action may call Play() again. In this case, the actions are already running.
    if (_isPlaying) return;
    const bool isAnyChannelEnabled = Rotation || Position || Scale;
    if (!isAnyChannelEnabled) return;
    const ScopedValue playingGuard(_isPlaying, true);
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
void TransformAnimatorUltimate::AddActionAnimation(TransformAction::Targets target, TimingCallback callback) {
    AddIfMissing(GlobalTimeSettings.Action(), callback);
    TransformChannel* const channels[] = {&PositionSettings, &RotationSettings, &ScaleSettings};  // in the order of Targets
    TransformChannel& channel = *channels[static_cast<std::size_t>(target)];
    AddIfMissing(channel.TimeSettings.Action(), callback);
}

bool TransformAnimatorUltimate::IsChannelEnabled(TransformAction::Targets target) const {
    if (target == TransformAction::Targets::Position) return Position;
    return target == TransformAction::Targets::Rotation ? Rotation : Scale;
}

static bool IsTriggeredBy(TimeControler::ActionTypes timingEvent, TransformAction::Events actionEvent) {
    using Events = TransformAction::Events;
    switch (timingEvent) {
        case TimeControler::ActionTypes::FirstTimeDelayStart:
            return actionEvent == Events::StartDelayFirstTime;
        case TimeControler::ActionTypes::ProgressStart:
            return actionEvent == Events::Start;
        case TimeControler::ActionTypes::ProgressCompleted:
            return actionEvent == Events::End;
        default:  // no action is triggered by the other timing events
            return false;
    }
}

void TransformAnimatorUltimate::RegisterAction(std::size_t index) {
    const TransformAction::Events event = Actions[index].Event;

    // The callbacks store the index of the action, because the list of actions may change later.
    const auto runAction = [this, index] { RunAction(index); };

    // The animator itself reports the events Enable and OnPlay.
    if (event == TransformAction::Events::Enable) {
        AddActionEnabled({this, runAction});
        return;
    }
    if (event == TransformAction::Events::OnPlay) {
        AddActionOnPlay({this, runAction});
        return;
    }

    // The timings report all other events.
    const auto runActionIfTriggered = [this, index, event](TimeControler::ActionTypes timingEvent) {
        if (IsTriggeredBy(timingEvent, event)) RunAction(index);
    };
    AddActionAnimation(Actions[index].Target, {this, runActionIfTriggered});
}

void TransformAnimatorUltimate::RunAction(std::size_t index) {
    if (index < Actions.size() && IsChannelEnabled(Actions[index].Target)) ProcessAction(Actions[index]);
}

static void SetRenderersEnabled(const SceneObject& object, bool withChildren, bool enabled) {
    std::vector<Graphic*> graphics;
    std::vector<Renderer*> renderers;
    if (withChildren) {
        object.GetAllInTree(graphics);
        object.GetAllInTree(renderers);
    } else {
        // Without children, change the graphics and the sprite renderer of the object itself.
        object.GetAll(graphics);
        auto* spriteRenderer = object.Get<SpriteRenderer>();
        if (spriteRenderer) renderers.push_back(spriteRenderer);
    }

    for (Graphic* graphic : graphics) graphic->SetEnabled(enabled);
    for (Renderer* renderer : renderers) renderer->SetEnabled(enabled);
}

static void CallForEach(const TransformAction::Animators& animators, void (TransformAnimatorUltimate::*function)()) {
    for (const Ref<TransformAnimatorUltimate>& animator : animators)
        if (animator) (animator.Get()->*function)();
}

void TransformAnimatorUltimate::ProcessAction(const TransformAction& action) {
    using Types = TransformAction::ActionTypes;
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
        case Types::RendererWithChildrens: {
            const bool withChildren = action.ActionType == Types::RendererWithChildrens;
            SetRenderersEnabled(GetSceneObject(), withChildren, action.Active);
            break;
        }
        case Types::ResetTimer:
            CallForEach(action.AnimatorToReset, &TransformAnimatorUltimate::ResetTimers);
            break;
        case Types::ResetAllTimersChildren: {
            std::vector<TransformAnimatorUltimate*> animators;
            if (action.AnimatorsToReset) action.AnimatorsToReset->GetAllInTree(animators);
            for (TransformAnimatorUltimate* animator : animators) animator->ResetTimers();
            break;
        }
        case Types::Play:
            CallForEach(action.AnimatorsPlay, &TransformAnimatorUltimate::Play);
            break;
        case Types::Stop:
            CallForEach(action.AnimatorsStop, &TransformAnimatorUltimate::Stop);
            break;
    }
    Log::Info("ProcessAction: " + std::string(NameOf(action.ActionType)));
}

// ---- Each frame

std::optional<float> TransformAnimatorUltimate::UpdateTiming(TransformChannel& channel, float globalProgress) {
    if (!channel.AdvancedTiming) return globalProgress;
    const float progress = channel.TimeSettings.Update(GetDeltaTime());
    if (!channel.TimeSettings.IsLoopingProgressing()) return {};
    return progress;
}

void TransformAnimatorUltimate::OnUpdate() {
    const float globalProgress = GlobalTimeSettings.Update(GetDeltaTime());
    if (!Target) return;

    // Rotation, scale and position follow either the global progress or their own timing.
    if (Rotation) {
        const std::optional<float> progress = UpdateTiming(RotationSettings, globalProgress);
        if (progress) ApplyRotation(*progress);
    }
    if (Scale) {
        const std::optional<float> progress = UpdateTiming(ScaleSettings, globalProgress);
        if (progress) Target->SetLocalScale(ScaleAt(*progress));
    }
    if (Position) {
        if (!m_LastPositionHelper) m_LastPositionHelper = Target->LocalPosition();  // the first direction is measured from here
        const std::optional<float> progress = UpdateTiming(PositionSettings, globalProgress);
        if (progress) ApplyPosition(*progress);
    }
}

void TransformAnimatorUltimate::ApplyRotation(float progress) {
    const Framework::RotationSettings& settings = RotationSettings;
    float angle = (settings.ReverseRotation ? -360.f : 360.f) * progress;
    if (settings.AngleSettings) angle = Math::LerpUnclamped(settings.AngleRange.x, settings.AngleRange.y, progress) + settings.AngleShift;
    const Quat rotation = Math::FromEuler({0, 0, angle});
    if (settings.UseLocalSpace)
        Target->SetLocalRotation(rotation);
    else
        Target->SetRotation(rotation);
}

Vec3 TransformAnimatorUltimate::ScaleAt(float progress) const {
    using Mode = Framework::ScaleSettings::ScaleMode;
    const auto interpolate = [progress](Vec2 range) { return Math::LerpUnclamped(range.x, range.y, progress); };
    const float uniformScale = interpolate(ScaleSettings.ScaleRange);
    const float scaleX = interpolate(ScaleSettings.ScaleRangeX);
    const float scaleY = interpolate(ScaleSettings.ScaleRangeY);
    const Vec3 currentScale = Target->LocalScale();

    // If RotateToDirection() has flipped the object along the y axis, keep the object flipped.
    const float flip = _isFlipped ? -1.f : 1.f;

    // The z axis gets the animated scale of the y axis, but is never flipped. If only x is animated, the z axis gets the scale of x.
    switch (ScaleSettings._ScaleMode) {
        case Mode::Together:
            return {uniformScale, uniformScale * flip, uniformScale};
        case Mode::x:
            return {scaleX, currentScale.y, scaleX};
        case Mode::y:
            return {currentScale.x, scaleY * flip, scaleY};
        case Mode::Separately:
            return {scaleX, scaleY * flip, scaleY};
    }
    return currentScale;
}

void TransformAnimatorUltimate::ApplyPosition(float progress) {
    using Mode = Framework::PositionSettings::MoveModes;
    const Vec2 position = PositionSettings.PositionAt(progress);
    const Vec3 currentPosition = Target->LocalPosition();

    // Every movement also sets the local z position to 0.
    switch (PositionSettings.MoveMode) {
        case Mode::Both:
            Target->SetLocalPosition({position, 0});
            break;
        case Mode::X:
            Target->SetLocalPosition({position.x, currentPosition.y, 0});
            break;
        case Mode::Y:
            Target->SetLocalPosition({currentPosition.x, position.y, 0});
            break;
        case Mode::Off:
            break;
    }
    if (PositionSettings._RotationByDirection) RotateToDirection();
}

void TransformAnimatorUltimate::RotateToDirection() {
    const Framework::PositionSettings::RotationByDirectioan& settings = PositionSettings.RotationSetting;
    const Vec3 position = Target->LocalPosition();
    const Vec3 lastPosition = *m_LastPositionHelper;

    // Wait until the object has moved far enough to have a clear direction.
    if (glm::distance(Vec2(lastPosition), Vec2(position)) < settings.MinimalDistance) return;

    Target->SetRotation(MathHelper::RotationFromVectors(lastPosition, position));

    if (settings.FlipScaleY) FlipByDirection();
    m_LastPositionHelper = position;
}

void TransformAnimatorUltimate::FlipByDirection() {
    // Flip the object along its y axis while it moves up or, with InverseFlip, while it moves down.
    const bool pointsUp = Target->Rotation().z > 0;  // z of the quaternion is positive for angles between 0 and 180 degrees
    _isFlipped = pointsUp != PositionSettings.RotationSetting.InverseFlip;
    const Vec3 scale = Target->LocalScale();
    const float scaleY = std::abs(scale.y);
    Target->SetLocalScale({scale.x, _isFlipped ? -scaleY : scaleY, scale.z});
}

}  // namespace Brindle::Framework
