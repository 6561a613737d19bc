#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class TrailRenderer;
}

namespace Kelmar {

// On a muzzle, beside a trail: smoke that rises for a while after each shot. Several shots smoke longer, not thicker.
class SmokeTrail : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SmokeTrail>& type);
    void Shot();
    void Stop();  // at once, with what hangs in the air

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    float updraft = 5, duration = 1;  // units a second; seconds
    float t = 0, baseWidth = 0;       // left to smoke; as authored
    Engine::Ref<Engine::TrailRenderer> trail;
};

}  // namespace Kelmar
