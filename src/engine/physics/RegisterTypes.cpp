#include "engine/RegisterEngine.h"
#include "engine/content/Content.h"
#include "engine/core/TypeBuilder.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsCheck.h"
#include "engine/physics/PhysicsSettings.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/RigidBody2D.h"
#include "engine/scene/Loop.h"

namespace Engine {

void RegisterPhysicsTypes() {
    RegisterType<BoxCollider>();
    RegisterType<RigidBody>();
    RegisterType<RigidBody2D>();
    RegisterType<PhysicsSettings>();
    RegisterType<PhysicsSettings::Layer>();
    RegisterType<PhysicsSettings::Contact>();
    Loop::AddToPhase(Phase::Physics, PhysicsWorld::Step);
    Content::AddCheck(&CheckLayers);
    Content::AddCheck(&CheckColliderShape);
}

}  // namespace Engine
