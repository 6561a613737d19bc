#include "tests/engine/physics/Boxes.h"

#include "tests/support/AuthoredField.h"

using namespace Engine;

BoxCollider& AddBox(Vec3 position, BoxOptions options, Ref<Transform> parent) {
    SceneObject& object = SceneObject::Make("Box", parent);
    object.SetActive(false);  // the fields below must be set before the collider becomes active
    object.SetLayer(options.Layer);
    object.GetTransform().SetPosition(position);
    BoxCollider& box = object.Add<BoxCollider>();
    SetField(box, "_Size", options.Size);
    SetField(box, "_IsTrigger", options.IsTrigger);
    object.SetActive(true);
    return box;
}
