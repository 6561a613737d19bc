#include "framework/ui/tweens/TweenSegments.h"

#include "engine/content/ContentWalk.h"
#include "engine/core/Error.h"
#include "framework/ui/tweens/TweenObjectAction.h"

using namespace Engine;

namespace Orvik::Tweens {
namespace Segments {

void ABaseTweenSequenceSegment::Describe(TypeBuilder<ABaseTweenSequenceSegment>& type) {
    type.Field<&ABaseTweenSequenceSegment::_Operation>("_Operation")
        .Field<&ABaseTweenSequenceSegment::_InsertionPosition>("_InsertionPosition")
        .Field<&ABaseTweenSequenceSegment::_ObjectAction>("_ObjectAction");
}
void ABaseTweenSequenceSegment::AddTween(TweenSequence& sequence, Object* target) const {
    Tween tween = _ObjectAction ? _ObjectAction->GetTween(target) : Tween();
    switch (_Operation) {
        case AdditionOperation::Append:
            sequence.Append(tween);
            return;
        case AdditionOperation::Prepend:
            sequence.Prepend(tween);
            return;
        case AdditionOperation::Insert:
            sequence.Insert(_InsertionPosition, tween);
            return;
        case AdditionOperation::Join:
            sequence.Join(tween);
            return;
    }
    tween.Kill();  // Without a sequence, the tween would start to play on its own.
    throw ArgumentRangeError("_Operation", static_cast<int>(_Operation));
}

void TweenSequenceSegment::Describe(TypeBuilder<TweenSequenceSegment>& type) {
    type.Base<ABaseTweenSequenceSegment>().Base<ITweenSequenceSegment>().Field<&TweenSequenceSegment::_Target>("_Target");
}
void TweenPresetSequenceSegment::Describe(TypeBuilder<TweenPresetSequenceSegment>& type) {
    type.Base<ABaseTweenSequenceSegment>().Base<IContextTweenSequenceSegment>().Field<&TweenPresetSequenceSegment::_TargetType>(
        "_TargetType");
}

void IntervalTweenSequenceSegment::Describe(TypeBuilder<IntervalTweenSequenceSegment>& type) {
    type.Base<ITweenSequenceSegment>()
        .Base<IContextTweenSequenceSegment>()
        .Field<&IntervalTweenSequenceSegment::_Operation>("_Operation")
        .Field<&IntervalTweenSequenceSegment::_Interval>("_Interval");
}
void IntervalTweenSequenceSegment::AddToSequence(TweenSequence& sequence) const {
    switch (_Operation) {
        case AdditionOperation::AppendInterval:
            sequence.AppendInterval(_Interval);
            return;
        case AdditionOperation::PrependInterval:
            sequence.PrependInterval(_Interval);
            return;
    }
    throw ArgumentRangeError("_Operation", static_cast<int>(_Operation));
}

void CallbackTweenSequenceSegment::Describe(TypeBuilder<CallbackTweenSequenceSegment>& type) {
    type.Base<ITweenSequenceSegment>()
        .Base<IContextTweenSequenceSegment>()
        .Field<&CallbackTweenSequenceSegment::_Operation>("_Operation")
        .Field<&CallbackTweenSequenceSegment::_Position>("_Position")
        .Field<&CallbackTweenSequenceSegment::_Event>("_Event");
}
void CallbackTweenSequenceSegment::AddToSequence(TweenSequence& sequence) const {
    // Capturing `this` is safe, because the sequence calls no callbacks after its owner has been destroyed.
    const auto invokeEvent = [this] { _Event.Invoke(); };
    switch (_Operation) {
        case AdditionOperation::AppendCallback:
            sequence.AppendCallback(invokeEvent);
            return;
        case AdditionOperation::PrependCallback:
            sequence.PrependCallback(invokeEvent);
            return;
        case AdditionOperation::InsertCallback:
            sequence.InsertCallback(_Position, invokeEvent);
            return;
    }
    throw ArgumentRangeError("_Operation", static_cast<int>(_Operation));
}

void PresetTweenSequenceSegment::Describe(TypeBuilder<PresetTweenSequenceSegment>& type) {
    type.Base<ITweenSequenceSegment>().Field<&PresetTweenSequenceSegment::_Target>("_Target").Field<&PresetTweenSequenceSegment::_Preset>(
        "_Preset");
}
void PresetTweenSequenceSegment::AddToSequence(TweenSequence& sequence) const {
    if (_Preset) _Preset->AddToSequence(sequence, _Target.Get());
}

}  // namespace Segments

void TweenAnimationPreset::Describe(TypeBuilder<TweenAnimationPreset>& type) {
    type.Base<DataAsset>().Field<&TweenAnimationPreset::_TargetType>("_TargetType").Field<&TweenAnimationPreset::_Sequence>("_Sequence");
}
void TweenAnimationPreset::AddToSequence(TweenSequence& sequence, Object* context) const {
    if (!context) return;
    for (const auto& segment : _Sequence)
        if (segment) segment->AddToSequence(sequence, context);  // null if the segment could not be loaded
}

// ---- The content check

static void CheckTarget(const ObjectActions::ATweenObjectAction* action, Object* target, std::vector<std::string>& errors) {
    if (!action || !target || action->IsValidFor(target)) return;
    errors.push_back("'" + target->Name() + "' is no valid target for the action '" + action->ToText() + "'");
}
static void CheckPresetTarget(const TweenAnimationPreset& preset, Object* target, std::vector<std::string>& errors) {
    ForEachValue<Segments::TweenPresetSequenceSegment>(
        preset, [&](const Segments::TweenPresetSequenceSegment& segment) { CheckTarget(segment.ObjectAction(), target, errors); });
}
void CheckTweenTargets(const Object& object, std::vector<std::string>& errors) {
    ForEachValue<DataStructures::UType>(object, [&](const DataStructures::UType& type) {
        if (!type.Type() && !type.ClassRef().empty()) errors.push_back("there is no class '" + type.ClassRef() + "'");
    });
    ForEachValue<Segments::TweenSequenceSegment>(
        object, [&](const Segments::TweenSequenceSegment& segment) { CheckTarget(segment.ObjectAction(), segment.Target(), errors); });
    ForEachValue<Segments::PresetTweenSequenceSegment>(object, [&](const Segments::PresetTweenSequenceSegment& segment) {
        if (segment.Preset()) CheckPresetTarget(*segment.Preset(), segment.Target(), errors);
    });
}

}  // namespace Orvik::Tweens
