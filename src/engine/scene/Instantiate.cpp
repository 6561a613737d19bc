#include "engine/scene/Instantiate.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/ScopeExit.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {
namespace {

void CopyValue(const ValueType& type, void* to, const void* from);

void CopyDescribedFields(const Layout& layout, void* to, void* from) {
    for (const LayoutEntry<Field>& field : layout.Fields) CopyValue(field.Info->GetValueType(), field.AddressIn(to), field.AddressIn(from));
}

// Calls the functions that the class and its bases have registered with AfterFieldsLoaded().
void RunPostLoadCallbacks(const Layout& layout, void* object) {
    for (const auto& [callback, offset] : layout.PostLoadCallbacks) {
        void* subobject = static_cast<char*>(object) + offset;
        callback(subobject);
    }
}

void CopyFields(const Type& type, void* to, const void* constFrom) {
    void* from = const_cast<void*>(constFrom);  // Field::Address() takes mutable pointers
    const std::optional<Field>& singleField = type.Data().StoredAs;
    if (singleField) CopyValue(singleField->GetValueType(), singleField->Address(to), singleField->Address(from));

    const Layout& layout = type.LayoutOf(to);
    CopyDescribedFields(layout, to, from);
    RunPostLoadCallbacks(layout, to);
}

// If the target belongs to the tree that is being copied, the new reference refers to the copy of the target.
void CopyReference(const ValueType& type, void* to, const void* from) {
    Object* target = type.Target(from);
    Object* targetCopy = target ? Objects::CurrentCopy(*target) : nullptr;
    if (targetCopy)
        type.SetTarget(to, targetCopy);
    else
        type.Assign(to, from);
}

// Returns true for kinds whose values never contain references, such as numbers, texts and vectors.
bool IsPlain(ValueKind kind) {
    return kind < ValueKind::Struct;  // ValueKind lists the plain kinds before all others
}

void CopyList(const ValueType& type, void* to, const void* from) {
    const ValueType& itemType = type.ElementType();
    if (IsPlain(itemType.Kind)) {
        type.Assign(to, from);
        return;
    }

    // Copy the items one by one, so that references to copied objects refer to the copies.
    const std::size_t length = type.Length(from);
    if (!type.IsFixedSize) type.Resize(to, length);
    void* source = const_cast<void*>(from);  // At() takes a mutable pointer, but does not change the list
    for (std::size_t i = 0; i < length; ++i) CopyValue(itemType, type.At(to, i), type.At(source, i));
}

void CopyMap(const ValueType& type, void* to, const void* from) {
    type.Clear(to);
    type.ForEachEntry(from, [&](const void* key, const void* item) {
        const auto fillEntry = [&](void* newKey, void* newItem) {
            CopyValue(type.KeyType(), newKey, key);
            CopyValue(type.ElementType(), newItem, item);
        };
        type.AddEntry(to, fillEntry);
    });
}

void CopyOwnedObject(const ValueType& type, void* to, const void* from) {
    const auto [object, objectType] = type.OwnedObject(from);
    if (!object) {
        type.Clear(to);
        return;
    }
    if (!objectType) throw InvalidOperationError("an owned object cannot be copied if its class has no Describe()");

    void* copy = type.MakeOwnedObject(to, *objectType);
    if (copy) CopyFields(*objectType, copy, object);
}

void CopyValue(const ValueType& type, void* to, const void* from) {
    // Values that can contain references are not simply assigned, because references to copied objects have to be replaced.
    switch (type.Kind) {
        case ValueKind::Struct:
            CopyFields(*type.DeclaredType, to, from);
            break;
        case ValueKind::Reference:
            CopyReference(type, to, from);
            break;
        case ValueKind::List:
            CopyList(type, to, from);
            break;
        case ValueKind::Map:
            CopyMap(type, to, from);
            break;
        case ValueKind::Optional:
            if (const void* contained = type.ContainedValue(from))
                CopyValue(type.ElementType(), type.GetOrCreateValue(to), contained);
            else
                type.Clear(to);
            break;
        case ValueKind::Owned:
            CopyOwnedObject(type, to, from);
            break;
        default:
            type.Assign(to, from);
            break;
    }
}

struct CopiedComponent {
    Component *Original, *Copy;
};

void CopySettings(SceneObject& copy, const SceneObject& original) {
    copy.SetLayer(original.Layer());
    copy.SetTag(original.Tag());
    copy.SetHideFlags(original.HideFlags());
    SceneInternals::SetActiveFlag(copy, original.IsActive());
}

// Lets CopyReference() replace references to the original by references to its copy.
void SetCopy(Object& original, Object* copy) { Objects::CurrentCopy(original) = copy; }

CopiedComponent AddComponentCopy(SceneObject& objectCopy, Component& original, Origin origin) {
    Component& copy = SceneInternals::AddWithoutHooks(objectCopy, original.GetType(), origin);
    SceneInternals::SetEnabledFlag(copy, original.IsEnabled());
    SetCopy(original, &copy);
    return {&original, &copy};
}

bool HasRectTransform(const SceneObject& object) { return &object.GetTransform().GetType() != &TypeOf<Transform>(); }

// Copies a scene object with its transform, but without its other components and its children.
SceneObject& CopySceneObject(SceneObject& original, Origin origin, Transform* parent) {
    SceneObject& copy = SceneInternals::MakeWithoutHooks(original.Name(), origin, HasRectTransform(original));
    CopySettings(copy, original);
    SceneInternals::SetParentWithoutHooks(copy.GetTransform(), parent);
    SceneInternals::CopyPose(copy.GetTransform(), original.GetTransform());

    SetCopy(original, &copy);
    SetCopy(original.GetTransform(), &copy.GetTransform());
    return copy;
}

// Copies the objects and components of a tree, but not the fields of the components. Adds each component that may have fields, together
// with its copy, to `copiedComponents`.
SceneObject& CopyTreeWithoutFields(SceneObject& original, Origin origin, Transform* parent,
                                   std::vector<CopiedComponent>& copiedComponents) {
    SceneObject& copy = CopySceneObject(original, origin, parent);

    // CopySceneObject() has copied the pose of the transform. Only a RectTransform has further fields.
    if (HasRectTransform(original)) copiedComponents.push_back({&original.GetTransform(), &copy.GetTransform()});

    // Component 0 is the transform, which exists already.
    for (std::size_t i = 1; i < original.Components().size(); ++i)
        copiedComponents.push_back(AddComponentCopy(copy, *original.Components()[i], origin));

    for (Transform& child : original.GetTransform().Children())
        CopyTreeWithoutFields(child.GetSceneObject(), origin, &copy.GetTransform(), copiedComponents);
    return copy;
}

// dynamic_cast<void*> returns the address of the whole object, which LayoutOf() needs.
void CopyComponentFields(const CopiedComponent& component) {
    void* to = dynamic_cast<void*>(component.Copy);
    void* from = dynamic_cast<void*>(component.Original);
    const Layout& layout = component.Copy->GetType().LayoutOf(to);
    CopyDescribedFields(layout, to, from);
}

void RunPostLoadCallbacks(Component& component) {
    void* object = dynamic_cast<void*>(&component);
    RunPostLoadCallbacks(component.GetType().LayoutOf(object), object);
}

void ForgetCopies(SceneObject& original) {
    SetCopy(original, nullptr);
    for (Component* component : original.Components()) SetCopy(*component, nullptr);
    for (Transform& child : original.GetTransform().Children()) ForgetCopies(child.GetSceneObject());
}

// The components of a copied object have the same order as those of the original.
Component& FindComponentCopy(const SceneObject& objectCopy, const Component& original) {
    const std::vector<Component*>& components = original.GetSceneObject().Components();
    const auto index = std::find(components.begin(), components.end(), &original) - components.begin();
    return *objectCopy.Components()[static_cast<std::size_t>(index)];
}

// `copy` must not have a parent, so that its local pose is its world pose.
void CopyWorldPose(Transform& copy, const Transform& original) {
    copy.SetLocalPosition(original.Position());
    copy.SetLocalRotation(original.Rotation());
    copy.SetLocalScale(original.WorldScale());
}

// Sets the parent or the scene of a copy, and its pose.
void PlaceCopy(SceneObject& copy, const Transform& original, const CopyOptions& options) {
    Transform& transform = copy.GetTransform();
    if (options.KeepWorldPose) CopyWorldPose(transform, original);
    if (options.Parent)
        SceneInternals::Reparent(transform, options.Parent.Get(), options.KeepWorldPose);
    else
        SceneInternals::MoveToScene(copy, &Scenes::GetOrCreateActive());

    // The caller may replace the position and rotation of the original.
    if (options.Position) transform.SetPosition(*options.Position);
    if (options.Rotation) transform.SetRotation(*options.Rotation);
}

}  // namespace

SceneObject& CopyWithoutHooks(SceneObject& original, Origin origin) {
    // While a tree is being copied, each original object refers to its copy. These pointers are reset at the end, also after an exception.
    const ScopeExit resetPointers([&] { ForgetCopies(original); });

    std::vector<CopiedComponent> copiedComponents;
    SceneObject& copy = CopyTreeWithoutFields(original, origin, nullptr, copiedComponents);

    // Copy the fields after all objects exist, because they may refer to each other.
    for (const CopiedComponent& component : copiedComponents) CopyComponentFields(component);
    for (const CopiedComponent& component : copiedComponents) RunPostLoadCallbacks(*component.Copy);
    return copy;
}

void CopyFields(Object& to, Object& from) { CopyFields(from.GetType(), dynamic_cast<void*>(&to), dynamic_cast<void*>(&from)); }

// Returns the object itself, or the scene object of a component. Throws if `original` is null or cannot be copied with Instantiate().
static SceneObject& RequireSceneObject(Object* original) {
    if (!original) throw ArgumentNullError("original", "Instantiate: there is no template");
    if (auto* component = Cast<Component>(original)) return component->GetSceneObject();
    if (auto* sceneObject = Cast<SceneObject>(original)) return *sceneObject;
    throw ArgumentError("original", "Instantiate: '" + original->Name() + "' is neither a scene object nor a component");
}

Object& CopyTree(Object* original, const CopyOptions& options) {
    // Copy the whole object, even if `original` is only one of its components.
    SceneObject& originalRoot = RequireSceneObject(original);
    const Origin origin = options.Parent ? SceneInternals::OriginOf(*options.Parent) : Origin::Runtime;
    SceneObject& copy = CopyWithoutHooks(originalRoot, origin);
    copy.SetName(originalRoot.Name() + "(Clone)");

    // Find the result now, because the hooks that are called below may destroy `original`.
    Object* result = &copy;
    if (const auto* originalComponent = Cast<Component>(original)) result = &FindComponentCopy(copy, *originalComponent);

    PlaceCopy(copy, originalRoot.GetTransform(), options);
    SceneInternals::UpdateActiveState(copy);  // if the copy is active, this calls OnWake() and OnEnable()
    return *result;
}

}  // namespace Engine
