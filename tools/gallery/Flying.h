#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

// Moves its object along a curve, to show trails and particles.
class Flying : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Flying>& type);

protected:
    void OnFrame() override;

private:
    Engine::Vec3 _Velocity{0}, _Acceleration{0};  // in units per second, and per second squared
};
