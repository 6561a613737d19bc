#pragma once
#include <memory>
#include <vector>

#include "engine/content/AuthoredEvent.h"
#include "engine/content/DataAsset.h"
#include "engine/motion/Tween.h"
#include "framework/data/UType.h"

// Segments of authored tween sequences. Each segment adds one thing to the sequence: a tween, a pause, a callback or a whole preset.
// Segments without an action, a preset or a target of the right type add nothing.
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
class IContextTweenSequenceSegment {  // a segment of a preset, whose target is given when it is played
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
    float _InsertionPosition = 0;  // seconds, used by Insert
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
    Engine::Ref<Engine::Object> _Target;  // may also be the scene object of the component to animate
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
    float _Interval = 0;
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
    float _Position = 0;  // seconds, used by InsertCallback
    mutable Engine::AuthoredEvent<> _Event;
};
inline std::array<Engine::EnumName, 3> EnumNames(CallbackTweenSequenceSegment::AdditionOperation) {
    return {{{"AppendCallback", 0}, {"PrependCallback", 1}, {"InsertCallback", 2}}};
}

}  // namespace Segments

// A reusable sequence for any target of one type. AddToSequence() adds its segments to another sequence.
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

// A content check. It reports targets without the component that their action needs, and target types that do not exist.
void CheckTweenTargets(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Orvik::Tweens
