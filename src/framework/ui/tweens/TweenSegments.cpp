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
            return sequence.Append(tween);
        case AdditionOperation::Prepend:
            return sequence.Prepend(tween);
        case AdditionOperation::Insert:
            return sequence.Insert(_InsertionPosition, tween);
        case AdditionOperation::Join:
            return sequence.Join(tween);
    }
    tween.Kill();  // outside a sequence, the tween would play by itself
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
            return sequence.AppendInterval(_Interval);
        case AdditionOperation::PrependInterval:
            return sequence.PrependInterval(_Interval);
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
    const auto invoke = [this] { _Event.Invoke(); };  // the sequence ends before the owner of this segment is destroyed
    switch (_Operation) {
        case AdditionOperation::AppendCallback:
            return sequence.AppendCallback(invoke);
        case AdditionOperation::PrependCallback:
            return sequence.PrependCallback(invoke);
        case AdditionOperation::InsertCallback:
            return sequence.InsertCallback(_Position, invoke);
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
        if (segment) segment->AddToSequence(sequence, context);  // null if content has an error there
}

void CheckTweenTargets(const Object& object, std::vector<std::string>& errors) {
    const auto checkTarget = [&](const ObjectActions::ATweenObjectAction* action, Object* target) {
        if (!action || !target || action->IsValidFor(target)) return;
        errors.push_back("'" + target->Name() + "' has nothing for " + action->ToText());
    };
    ForEachValue<DataStructures::UType>(object, [&](const DataStructures::UType& type) {
        if (!type.Type() && !type.ClassRef().empty()) errors.push_back("there is no class '" + type.ClassRef() + "'");
    });
    ForEachValue<Segments::TweenSequenceSegment>(
        object, [&](const Segments::TweenSequenceSegment& segment) { checkTarget(segment.ObjectAction(), segment.Target()); });
    ForEachValue<Segments::PresetTweenSequenceSegment>(object, [&](const Segments::PresetTweenSequenceSegment& presetSegment) {
        if (!presetSegment.Preset()) return;
        ForEachValue<Segments::TweenPresetSequenceSegment>(
            *presetSegment.Preset(),
            [&](const Segments::TweenPresetSequenceSegment& segment) { checkTarget(segment.ObjectAction(), presetSegment.Target()); });
    });
}

}  // namespace Orvik::Tweens
