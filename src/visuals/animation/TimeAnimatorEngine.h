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

// Base class of components that animate something with a single TimeControler. Derived classes apply the animated value in
// UpdateProgress().
class TimeAnimatorEngine : public Core::Utilities::UpdateInEditorCore, public virtual IResetTimers {
public:
    static void Describe(Engine::TypeBuilder<TimeAnimatorEngine>& type);
    void ResetAnimation() { GlobalTimeSettings.Reset(); }
    void ResetTimers() override;  // restarts the animation if the component is active and enabled
    void ResetAllTimers();        // calls ResetTimers() for all active animations in the whole object tree, from the topmost ancestor down
    bool isActiveAndEnabled() const override { return IsActiveAndEnabled(); }
    void OnEnable() override;
    void OnUpdate() override;

    TimeControler GlobalTimeSettings;
    bool Optimalization = true;  // whether the effect is turned off during delays and after the last loop

protected:
    void OnDisable() override;
    // Applies the value of the timing. If turnOff is true, the function removes the effect instead.
    virtual void UpdateProgress(float /*progressValue*/, bool /*turnOff*/) {}

    float m_ProgressValue = 0;  // value of the timing at the last update
};

}  // namespace Brindle::Framework
