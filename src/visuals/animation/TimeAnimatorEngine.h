#pragma once
#include "visuals/animation/TimeControler.h"
#include "visuals/core/FastUpdate.h"

namespace Brindle::Framework {

class IResetTimers {
public:
    virtual ~IResetTimers() = default;
    virtual void ResetTimers() = 0;
    virtual bool isActiveAndEnabled() const = 0;
};

// Base of components that animate something with a single TimeControler. Derived classes apply its value in UpdateProgress.
class TimeAnimatorEngine : public Core::Utilities::UpdateInEditorCore, public virtual IResetTimers {
public:
    static void Describe(Engine::TypeBuilder<TimeAnimatorEngine>& type);
    void ResetAnimation() { GlobalTimeSettings.Reset(false, false); }
    void ResetTimers() override;  // restarts the animation if the component is active
    void ResetAllTimers();        // of all active objects in the hierarchy, from the root down
    bool isActiveAndEnabled() const override { return IsActiveAndEnabled(); }
    void OnEnable() override;
    void OnUpdate() override;

    TimeControler GlobalTimeSettings;
    bool Optimalization = true;

protected:
    void OnDisable() override;
    // turnOff removes the effect. It is true when the component is disabled and, with Optimalization, while no loop is progressing.
    virtual void UpdateProgress(float /*progressValue*/, bool /*turnOff*/) {}

    float m_ProgressValue = 0;
};

}  // namespace Brindle::Framework
