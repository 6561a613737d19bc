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

// Base of what moves by one timing. Whoever derives from it applies the value in UpdateProgress.
class TimeAnimatorEngine : public Core::Utilities::UpdateInEditorCore, public virtual IResetTimers {
public:
    static void Describe(Engine::TypeBuilder<TimeAnimatorEngine>& type);
    void ResetAnimation() { GlobalTimeSettings.Reset(false, false); }
    void ResetTimers() override;  // from the start, if it is active
    void ResetAllTimers();        // of its whole tree
    bool isActiveAndEnabled() const override { return IsActiveAndEnabled(); }
    void OnEnable() override;
    void OnUpdate() override;

    TimeControler GlobalTimeSettings;
    bool Optimalization = true;

protected:
    void OnDisable() override;
    virtual void UpdateProgress(float /*progressValue*/, bool /*turnOff*/) {}  // turnOff: the value rests

    float m_ProgressValue = 0;
};

}  // namespace Brindle::Framework
