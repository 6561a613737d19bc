#pragma once
#include "framework/saving/conditions/Conditions.h"
#include "framework/view/ParentViewBehaviour.h"

namespace Orvik::Conditions {

// Deactivates the scene object if the condition is not fulfilled. Checks the condition when the component is enabled or starts.
class ConditionalDisabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ConditionalDisabler>& type);

protected:
    void OnEnable() override { Apply(); }
    void OnStart() override { Apply(); }

private:
    void Apply();
    std::shared_ptr<ICondition> EnabledIfTrue;  // if null, the object is deactivated
};

namespace Utils {

// Deactivates the scene object if the condition is not fulfilled when the component wakes.
class AwakeConditionEnabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AwakeConditionEnabler>& type);

protected:
    void OnWake() override;

private:
    std::shared_ptr<ICondition> condition;
};

namespace View {

// When the view is shown, activates ObjectToEnable if the condition is fulfilled, and deactivates it otherwise.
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
