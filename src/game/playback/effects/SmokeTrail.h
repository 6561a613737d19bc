#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class TrailRenderer;
}

namespace Kelmar {

// Turns the TrailRenderer on the same object into smoke that rises from a muzzle after each shot. Further shots prolong the smoke.
class SmokeTrail : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SmokeTrail>& type);
    void Shot();
    void Stop();  // removes all smoke immediately

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    float updraft = 5;    // speed at which the smoke rises, in units per second
    float duration = 1;   // seconds of smoke per shot
    float t = 0;          // remaining seconds of smoke
    float baseWidth = 0;  // original width of the trail
    Engine::Ref<Engine::TrailRenderer> trail;
};

}  // namespace Kelmar
