#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class RigidBody;
}

namespace Kelmar::Physics {

struct RigidbodyForcePreset {  // a push of random strength, each axis for itself
    static void Describe(Engine::TypeBuilder<RigidbodyForcePreset>& type);
    void Apply() const;  // draws from the global generator: x, y, z

    Engine::Ref<Engine::RigidBody> Target;
    float XMin = 0, XMax = 0, YMin = 0, YMax = 0, ZMin = 0, ZMax = 0;
    bool IsWorldSpace = true;
};

// These two let colliders pass through each other from their start on. No _Self: the one on their own object.
class DontCollideWith : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DontCollideWith>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Engine::BoxCollider> _Self, _Other;
};
class DontCollideWithMulti : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DontCollideWithMulti>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Engine::BoxCollider> _Self;
    std::vector<Engine::Ref<Engine::BoxCollider>> _Others;
};

}  // namespace Kelmar::Physics
