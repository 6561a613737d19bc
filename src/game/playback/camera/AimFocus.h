#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Kelmar {

// Covers the scenery with fog while the hero aims, so that the characters and the laser stand out. See RenderSettings::FocusFog.
class AimFocus : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AimFocus>& type);

protected:
    void OnDisable() override;
    void OnLateFrame() override;

private:
    void SetIntensity(float intensity);

    Engine::Color _FogColor;
    float _intensity = 0;
};

}  // namespace Kelmar
