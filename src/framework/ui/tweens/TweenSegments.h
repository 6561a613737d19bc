#pragma once
#include <memory>
#include <vector>

#include "engine/content/AuthoredEvent.h"
#include "engine/content/DataAsset.h"
#include "engine/motion/Tween.h"
#include "framework/data/UType.h"

// The segments of tween sequences that are defined in content. Each segment adds one thing to the sequence: a tween, a pause, a callback or
// a whole preset. A tween is not added if its action is missing, or if its target is missing or has the wrong type.
namespace Orvik::Tweens {
namespace ObjectActions {
class ATweenObjectAction;
}

namespace Segments {

class ITweenSequenceSegment {
public:
    static void Describe(Engine::TypeBuilder<ITweenSequenceSegment>&) {}
    virtual ~ITweenSequenceSegment() = default;
    virtual void AddToSequence(Engine::TweenSequence& sequence) const = 0;
};
class IContextTweenSequenceSegment {  // a segment of a TweenAnimationPreset; the caller chooses the target
public:
    static void Describe(Engine::TypeBuilder<IContextTweenSequenceSegment>&) {}
    virtual ~IContextTweenSequenceSegment() = default;
    virtual void AddToSequence(Engine::TweenSequence& sequence, Engine::Object* target) const = 0;
};

class ABaseTweenSequenceSegment {
public:
    enum class AdditionOperation : std::int32_t { Append = 0, Prepend = 1, Insert = 2, Join = 3 };
    static void Describe(Engine::TypeBuilder<ABaseTweenSequenceSegment>& type);

    const ObjectActions::ATweenObjectAction* ObjectAction() const { return _ObjectAction.get(); }

protected:
    void AddTween(Engine::TweenSequence& sequence, Engine::Object* target) const;

private:
    AdditionOperation _Operation = AdditionOperation::Append;
    float _InsertionPosition = 0;  // seconds after the start of the sequence; only for AdditionOperation::Insert
    std::shared_ptr<ObjectActions::ATweenObjectAction> _ObjectAction;
};
inline std::array<Engine::EnumName, 4> EnumNames(ABaseTweenSequenceSegment::AdditionOperation) {
    return {{{"Append", 0}, {"Prepend", 1}, {"Insert", 2}, {"Join", 3}}};
}

class TweenSequenceSegment : public ABaseTweenSequenceSegment, public ITweenSequenceSegment {
public:
    static void Describe(Engine::TypeBuilder<TweenSequenceSegment>& type);
    Engine::Object* Target() const { return _Target.Get(); }
    void AddToSequence(Engine::TweenSequence& sequence) const override { AddTween(sequence, Target()); }

private:
    Engine::Ref<Engine::Object> _Target;  // the component to animate, or its scene object
};

class TweenPresetSequenceSegment : public ABaseTweenSequenceSegment, public IContextTweenSequenceSegment {
public:
    static void Describe(Engine::TypeBuilder<TweenPresetSequenceSegment>& type);
    const DataStructures::UType& TargetType() const { return _TargetType; }
    void AddToSequence(Engine::TweenSequence& sequence, Engine::Object* target) const override { AddTween(sequence, target); }

private:
    DataStructures::UType _TargetType;
};

class IntervalTweenSequenceSegment : public ITweenSequenceSegment, public IContextTweenSequenceSegment {
public:
    enum class AdditionOperation : std::int32_t { AppendInterval = 0, PrependInterval = 1 };
    static void Describe(Engine::TypeBuilder<IntervalTweenSequenceSegment>& type);
    void AddToSequence(Engine::TweenSequence& sequence) const override;
    void AddToSequence(Engine::TweenSequence& sequence, Engine::Object*) const override { AddToSequence(sequence); }

private:
    AdditionOperation _Operation = AdditionOperation::AppendInterval;
    float _Interval = 0;  // seconds
};
inline std::array<Engine::EnumName, 2> EnumNames(IntervalTweenSequenceSegment::AdditionOperation) {
    return {{{"AppendInterval", 0}, {"PrependInterval", 1}}};
}

class CallbackTweenSequenceSegment : public ITweenSequenceSegment, public IContextTweenSequenceSegment {
public:
    enum class AdditionOperation : std::int32_t { AppendCallback = 0, PrependCallback = 1, InsertCallback = 2 };
    static void Describe(Engine::TypeBuilder<CallbackTweenSequenceSegment>& type);
    void AddToSequence(Engine::TweenSequence& sequence) const override;
    void AddToSequence(Engine::TweenSequence& sequence, Engine::Object*) const override { AddToSequence(sequence); }

private:
    AdditionOperation _Operation = AdditionOperation::AppendCallback;
    float _Position = 0;  // seconds after the start of the sequence; only for AdditionOperation::InsertCallback
    mutable Engine::AuthoredEvent<> _Event;
};
inline std::array<Engine::EnumName, 3> EnumNames(CallbackTweenSequenceSegment::AdditionOperation) {
    return {{{"AppendCallback", 0}, {"PrependCallback", 1}, {"InsertCallback", 2}}};
}

}  // namespace Segments

// A list of segments that can be played on any target of one type. AddToSequence() adds the segments to a sequence and uses `context` as
// the target.
class TweenAnimationPreset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<TweenAnimationPreset>& type);
    const Engine::Type* TargetType() const { return _TargetType.Type(); }
    void SetTargetType(const Engine::Type* type) { _TargetType.SetType(type); }
    bool IsValidFor(const Engine::Object* target) const { return target && IsValidFor(target->GetType()); }
    bool IsValidFor(const Engine::Type& type) const { return TargetType() && type.Is(*TargetType()); }
    void AddToSequence(Engine::TweenSequence& sequence, Engine::Object* context) const;

private:
    DataStructures::UType _TargetType;
    std::vector<std::shared_ptr<Segments::IContextTweenSequenceSegment>> _Sequence;
};

namespace Segments {
class PresetTweenSequenceSegment : public ITweenSequenceSegment {
public:
    static void Describe(Engine::TypeBuilder<PresetTweenSequenceSegment>& type);
    Engine::Object* Target() const { return _Target.Get(); }
    const TweenAnimationPreset* Preset() const { return _Preset.Get(); }
    void AddToSequence(Engine::TweenSequence& sequence) const override;

private:
    Engine::Ref<Engine::Object> _Target;
    Engine::Ref<TweenAnimationPreset> _Preset;
};
}  // namespace Segments

// Content check for tweens. Reports segments that animate a component which their target does not have, and class names that do not exist.
void CheckTweenTargets(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Orvik::Tweens
