#pragma once
#include "engine/core/Type.h"
#include "engine/scene/Component.h"
#include "framework/ui/states/StatePreset.h"

namespace Orvik::DataStructures::Variables {
template <class T> class AVariableOf;
class BoolVariable;
}  // namespace Orvik::DataStructures::Variables

namespace Orvik::StateControls::Toggle {

class IToggleable {
public:
    virtual ~IToggleable() = default;
    virtual bool State() const = 0;
    virtual void SetState(bool state) = 0;
};

// Base class of components that show one of two visual states, on or off. Content can set State(), but only
// SetState() changes what is visible. Every call does so, even if the state stays the same.
class AToggleableBehaviour : public Engine::Component, public virtual IToggleable {
public:
    static void Describe(Engine::TypeBuilder<AToggleableBehaviour>& type);
    bool State() const override { return _state; }
    void SetState(bool state) override {
        _state = state;
        UpdateState();
    }

protected:
    virtual void UpdateState() = 0;

    bool _state = false;
};

// An object with two lists of values to set on it, one for the state on and one for the state off.
class ObjectToggleStatePreset : public virtual IToggleable {
public:
    static void Describe(Engine::TypeBuilder<ObjectToggleStatePreset>& type);
    ObjectToggleStatePreset() = default;
    explicit ObjectToggleStatePreset(Engine::Ref<Engine::Component> target) : _target(target) {}
    Engine::Object* Target() const { return _target.Get(); }
    void SetTarget(Engine::Ref<Engine::Object> target) { _target = target; }
    bool State() const override { return _state; }
    void SetState(bool state) override {
        _state = state;
        UpdateState();
    }
    virtual void UpdateState();

    StateChange::ValuePresetList OnStateValuePresets, OffStateValuePresets;

private:
    Engine::Ref<Engine::Object> _target;
    bool _state = false;
};

class ToggleObjectState : public Engine::Component, public virtual IToggleable {
public:
    static void Describe(Engine::TypeBuilder<ToggleObjectState>& type);
    bool State() const override { return _objectToggleStatePreset.State(); }
    void SetState(bool state) override { _objectToggleStatePreset.SetState(state); }

private:
    ObjectToggleStatePreset _objectToggleStatePreset;
};

class ToggleByBoolVariable : public Engine::Component {  // sets a toggle to the value of a variable, also when the variable changes
public:
    static void Describe(Engine::TypeBuilder<ToggleByBoolVariable>& type);
    Engine::Ref<DataStructures::Variables::BoolVariable> VariableToggle;
    Engine::Ref<AToggleableBehaviour> ToggleableBehaviour;

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    void OnVariableChanged(DataStructures::Variables::AVariableOf<bool>* variable, const bool& oldValue);
};

}  // namespace Orvik::StateControls::Toggle
