#pragma once
#include "engine/content/Content.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

struct BoxOptions {
    Engine::Vec3 Size{1};
    bool IsTrigger = false;
    int Layer = 0;
};

// Creates a scene object with a box collider, whose center is the position of the object.
Engine::BoxCollider& AddBox(Engine::Vec3 position, BoxOptions options = {}, Engine::Ref<Engine::Transform> parent = {});
