#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class RigidBody;
}

namespace Kelmar::Physics {

struct RigidbodyForcePreset {  // applies a random force to Target, with a minimum and a maximum for each axis
    static void Describe(Engine::TypeBuilder<RigidbodyForcePreset>& type);
    void Apply() const;

    Engine::Ref<Engine::RigidBody> Target;
    float XMin = 0, XMax = 0, YMin = 0, YMax = 0, ZMin = 0, ZMax = 0;
    bool IsWorldSpace = true;
};

// Lets the colliders _Self and _Other pass through each other. If _Self is not set, the collider on the same object is used.
class DontCollideWith : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DontCollideWith>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Engine::BoxCollider> _Self, _Other;
};
// Like DontCollideWith, but with several other colliders.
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
