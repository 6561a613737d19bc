#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

// Moves its object in a curve: what trails and particles are looked at with.
class Flying : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Flying>& type);

protected:
    void OnFrame() override;

private:
    Engine::Vec3 _Velocity{0}, _Acceleration{0};  // units a second
};
