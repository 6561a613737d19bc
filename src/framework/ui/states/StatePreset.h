#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/TypeBuilder.h"
#include "engine/scene/Component.h"

// Visual states that are defined in content. A state is a list of objects with the values to set on each of them. The values are set in the
// order of the lists, so the last value for a property wins. Apply() skips missing targets and targets of the wrong type.
namespace Orvik::StateControls::StateChange {

class IStatePreset {
public:
    virtual ~IStatePreset() = default;
    virtual void Apply() = 0;
};

// A value that a state sets on targets of one type. New kinds of values derive from AStateValuePresetOf.
class AStateValuePreset {
public:
    static void Describe(Engine::TypeBuilder<AStateValuePreset>&) {}
    virtual ~AStateValuePreset() = default;
    virtual void ApplyTo(Engine::Object* targetObject) const = 0;
    virtual bool IsValidFor(const Engine::Object* targetObject) const = 0;
    virtual bool IsValidForType(const Engine::Type& targetType) const = 0;
};
template <class T, class U = void> class AStateValuePresetOf;
template <class T> class AStateValuePresetOf<T> : public AStateValuePreset {
public:
    static void Describe(Engine::TypeBuilder<AStateValuePresetOf>& type) {
        type.template Name<T>("Orvik.StateControls.StateChange.AStateValuePreset").template Base<AStateValuePreset>();
    }
    void ApplyTo(Engine::Object* targetObject) const override {
        if (T* target = Engine::Cast<T>(targetObject)) ApplyTo(*target);
    }
    virtual void ApplyTo(T& targetObject) const = 0;
    bool IsValidFor(const Engine::Object* targetObject) const override { return Engine::Cast<T>(targetObject) != nullptr; }
    bool IsValidForType(const Engine::Type& targetType) const override { return targetType.Is(Engine::TypeOf<T>()); }
};
template <class T, class U> class AStateValuePresetOf : public AStateValuePresetOf<T> {
public:
    static void Describe(Engine::TypeBuilder<AStateValuePresetOf>& type) {
        type.template Name<T, U>("Orvik.StateControls.StateChange.AStateValuePreset")
            .template Base<AStateValuePresetOf<T>>()
            .template Field<&AStateValuePresetOf::_presetState>("_presetState");
    }
    AStateValuePresetOf() = default;
    explicit AStateValuePresetOf(U presetState) : _presetState(std::move(presetState)) {}
    const U& PresetState() const { return _presetState; }

private:
    U _presetState{};
};
using ValuePresetList = std::vector<std::shared_ptr<AStateValuePreset>>;
void ApplyValuePresets(const ValuePresetList& valuePresets, Engine::Object* target);

class AStatePreset : public IStatePreset {
public:
    static void Describe(Engine::TypeBuilder<AStatePreset>&) {}
};

class ObjectStatePreset : public AStatePreset {
public:
    static void Describe(Engine::TypeBuilder<ObjectStatePreset>& type);
    ObjectStatePreset() = default;
    explicit ObjectStatePreset(Engine::Ref<Engine::Component> target) : _target(target) {}
    Engine::Object* Target() const { return _target.Get(); }
    void SetTarget(Engine::Ref<Engine::Object> target) { _target = target; }
    void Apply() override { ApplyValuePresets(ValuePresets, Target()); }

    ValuePresetList ValuePresets;

private:
    Engine::Ref<Engine::Object> _target;
};

class BaseStatePreset : public AStatePreset {  // a visual state without an id
public:
    static void Describe(Engine::TypeBuilder<BaseStatePreset>& type);
    void Apply() override;
    std::vector<ObjectStatePreset> ObjectPresets;
};
class StatePreset : public BaseStatePreset {
public:
    static void Describe(Engine::TypeBuilder<StatePreset>& type);
    std::string StateID;
};

class StatePresetBehaviour : public Engine::Component, public virtual IStatePreset {
public:
    static void Describe(Engine::TypeBuilder<StatePresetBehaviour>& type);
    void Apply() override { _statePreset.Apply(); }

private:
    StatePreset _statePreset;
};

// Content check: reports values of ObjectStatePresets that cannot be set on their target because of its type.
void CheckStateTargets(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Orvik::StateControls::StateChange
