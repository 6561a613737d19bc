#pragma once
#include <array>

#include "framework/view/ViewBehaviour.h"

namespace Engine {
class RectTransform;
}
namespace Orvik::StateControls::StateChange {
class AMultiStateBehaviour;
}
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}
namespace Kelmar::Entities::FeatureSystem {
class AFeatureDefinition;

enum class FeatureNotificationState : int { Normal = 0, Notify = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(FeatureNotificationState) { return {{{"Normal", 0}, {"Notify", 1}}}; }
}  // namespace Kelmar::Entities::FeatureSystem

namespace Kelmar::Entities::FeatureSystem::UI {

// Shows the state of a feature. If the feature is new, shows its unlock animation.
class FeatureDisplay : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<FeatureDisplay>& type);

protected:
    void OnShow() override;

private:
    using Toggle = Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour>;
    void ShowAndFollowState();  // shows whether the feature is unlocked, now and after each change
    void ShowAndFollowNotificationState();
    void UpdateState(bool unlocked);
    void UpdateNotificationState();
    void RequestUnlockAnimation();
    void OnFlyInTargetReached();

    Engine::Ref<AFeatureDefinition> _Feature;
    Toggle _FeatureUnlockedToggle, _FeatureEnabledToggle;
    Engine::Ref<Orvik::StateControls::StateChange::AMultiStateBehaviour> _FeatureNotificationState;
    Engine::Ref<Engine::RectTransform> _FlyInTarget;
    bool _isUnlockAnimPending = false;  // true while the animation is queued or playing
};

}  // namespace Kelmar::Entities::FeatureSystem::UI
