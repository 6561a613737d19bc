#include "tests/game/playback/Targets.h"

#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/playback/aim/AimCastState.h"
#include "game/playback/aim/ProjectileSurfaces.h"
#include "game/playback/characters/Hitbox.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;

BoxCollider& AddTarget(std::string name, Vec2 center, Vec2 size, const char* layer) {
    SceneObject& object = SceneObject::Make(std::move(name));
    object.GetTransform().SetPosition({center, 0});
    object.SetLayer(Layers::Find(layer));
    auto& collider = object.Add<BoxCollider>();
    SetField(collider, "_Size", Vec3(size, 6));
    // The collider reads its size only when it is enabled.
    collider.SetEnabled(false);
    collider.SetEnabled(true);
    return collider;
}
BoxCollider& AddWall(std::string name, Vec2 center, Vec2 size) {
    BoxCollider& wall = AddTarget(std::move(name), center, size, "Surface");
    auto& surface = wall.GetSceneObject().Add<Level::ProjectileBlockingSurface>();
    SetField(wall.GetSceneObject().Add<Hitbox>(), "owner", Ref<Component>(&surface));
    return wall;
}
BoxCollider& AddPlate(std::string name, Vec2 center, Vec2 size) {
    BoxCollider& plate = AddTarget(std::move(name), center, size, "Surface");
    plate.GetSceneObject().Add<Level::ProjectileBouncingSurface>();
    return plate;
}

std::string HitNames(const Aiming::AimCastState& cast) {
    std::string names;
    for (const RaycastHit& hit : cast) names += (names.empty() ? "" : " ") + hit.Collider->Name();
    return names;
}

void DummyTarget::Describe(TypeBuilder<DummyTarget>& type) { type.Base<Component>(); }
DummyTarget& AddDummy(std::string name, Vec2 center) {
    BoxCollider& target = AddTarget(std::move(name), center, {1, 1}, "Body");
    auto& dummy = target.GetSceneObject().Add<DummyTarget>();
    SetField(target.GetSceneObject().Add<Hitbox>(), "owner", Ref<Component>(&dummy));
    return dummy;
}
