#pragma once
#include "framework/saving/conditions/Conditions.h"
#include "framework/view/ParentViewBehaviour.h"

namespace Orvik::Conditions {

// Activates its scene object if the condition is fulfilled, otherwise deactivates it: on start and whenever the component is enabled.
class ConditionalDisabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ConditionalDisabler>& type);

protected:
    void OnEnable() override { Apply(); }
    void OnStart() override { Apply(); }

private:
    void Apply();
    std::shared_ptr<ICondition> EnabledIfTrue;  // null deactivates the object
};

namespace Utils {

// Activates its scene object if the condition is fulfilled, otherwise deactivates it: once, when it wakes.
class AwakeConditionEnabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AwakeConditionEnabler>& type);

protected:
    void OnWake() override;

private:
    std::shared_ptr<ICondition> condition;
};

namespace View {

// Activates another scene object if the condition is fulfilled, otherwise deactivates it: each time the view is shown.
class OnShowConditionEnabler : public Orvik::View::BaseParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OnShowConditionEnabler>& type);

protected:
    void OnShow() override;

private:
    std::shared_ptr<ICondition> Condition;
    Engine::Ref<Engine::SceneObject> ObjectToEnable;
};

}  // namespace View
}  // namespace Utils
}  // namespace Orvik::Conditions
