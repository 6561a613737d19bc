#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Kelmar {

// Lets the scenery behind the characters step back while the hero aims: the fog moves closer and takes another colour.
class AimFocus : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AimFocus>& type);

protected:
    void OnLateFrame() override;

private:
    struct Fog {
        Engine::Color Color;
        float Start = 0, End = 0;
    };
    static Fog CurrentFog();
    static void ApplyFog(const Fog& fog);

    Engine::Color _FogColor;
    float _FogStart = 27.2f, _FogEnd = 32.2f;  // while the hero aims; see RenderSettings
    float _FadeSeconds = 0.25f;                // in real time

    Fog _usualFog;  // valid while _intensity is above 0
    float _intensity = 0;
};

}  // namespace Kelmar
