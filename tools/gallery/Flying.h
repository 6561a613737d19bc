#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

// Moves its object with a constant acceleration.
class Flying : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Flying>& type);

protected:
    void OnFrame() override;

private:
    Engine::Vec3 _Velocity{0};  // units per second
    Engine::Vec3 _Acceleration{0};
};
