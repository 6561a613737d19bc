#pragma once
#include "framework/saving/conditions/Conditions.h"
#include "framework/view/ParentViewBehaviour.h"

// Components that show or hide scene objects by a condition.
namespace Orvik::Conditions {

class ConditionalDisabler : public Engine::Component {  // its own object, when it starts and whenever it is enabled
public:
    static void Describe(Engine::TypeBuilder<ConditionalDisabler>& type);

protected:
    void OnEnable() override { Apply(); }
    void OnStart() override { Apply(); }

private:
    void Apply();
    std::shared_ptr<ICondition> EnabledIfTrue;  // none: inactive
};

namespace Utils {

class AwakeConditionEnabler : public Engine::Component {  // its own object, once, when it wakes
public:
    static void Describe(Engine::TypeBuilder<AwakeConditionEnabler>& type);

protected:
    void OnWake() override;

private:
    std::shared_ptr<ICondition> condition;
};

namespace View {

class OnShowConditionEnabler : public Orvik::View::BaseParentViewBehaviour {  // another object, each time the view is shown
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
