#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class TrailRenderer;
}

namespace Kelmar {

// Turns the TrailRenderer on the same object into smoke that rises from a muzzle after each shot. Several shots in a row prolong the
// smoke, but do not make it wider.
class SmokeTrail : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SmokeTrail>& type);
    void Shot();
    void Stop();  // also removes the smoke that is still visible

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    float updraft = 5;    // speed at which the smoke rises, in units per second
    float duration = 1;   // seconds of smoke per shot
    float t = 0;          // remaining seconds of smoke
    float baseWidth = 0;  // authored width of the trail
    Engine::Ref<Engine::TrailRenderer> trail;
};

}  // namespace Kelmar
