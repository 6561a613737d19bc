#pragma once
#include "engine/core/MathTypes.h"
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"

namespace Kelmar::Characters::Hero {

// Makes the hero's eyes blink at random intervals, and narrows them while he squints. SquintToggle() also plays a sound when the state
// changes.
class EyesBlinkController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EyesBlinkController>& type);
    void SquintToggle(bool squint);

protected:
    void OnWake() override;
    void OnStart() override;

private:
    Engine::Routine BlinkRoutine();
    void SetEyeTransform(Engine::Vec3 scale, float height);

    Engine::Ref<Engine::Transform> _Eye;
    float _origEyePos = 0;  // local height of the open eyes
    bool _squinting = false;
};

}  // namespace Kelmar::Characters::Hero
