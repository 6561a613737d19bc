#include "tests/engine/physics/Boxes.h"

using namespace Engine;

namespace {

// Writes an authored field, as content does.
template <class T> void SetField(Object& object, std::string_view name, const T& value) {
    const Type& type = object.GetType();
    void* whole = dynamic_cast<void*>(&object);
    *static_cast<T*>(type.LayoutOf(whole).FindField(name)->AddressIn(whole)) = value;
}

}  // namespace

BoxCollider& AddBox(Vec3 position, BoxOptions options, Ref<Transform> parent) {
    SceneObject& object = SceneObject::Make("Box", parent);
    object.SetActive(false);
    object.SetLayer(options.Layer);
    object.GetTransform().SetPosition(position);
    BoxCollider& box = object.Add<BoxCollider>();
    SetField(box, "_Size", options.Size);
    SetField(box, "_IsTrigger", options.IsTrigger);
    object.SetActive(true);
    return box;
}
