#pragma once
#include "engine/core/MathTypes.h"
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"

namespace Kelmar::Characters::Hero {

// Makes an eye blink at random intervals, and squint while SquintToggle() asks for it.
class EyesBlinkController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EyesBlinkController>& type);
    void SquintToggle(bool squint);

protected:
    void OnWake() override;
    void OnStart() override;

private:
    Engine::Routine BlinkRoutine();
    void SetEye(Engine::Vec3 scale, float height);

    Engine::Ref<Engine::Transform> _Eye;
    float _origEyePos = 0;
    bool _squinting = false;
};

}  // namespace Kelmar::Characters::Hero
