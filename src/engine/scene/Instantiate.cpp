#include "engine/scene/Instantiate.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {
namespace {

void CopyValue(const ValueType& type, void* to, const void* from);

void CopyFieldsIn(const Layout& layout, void* to, void* from) {
    for (const LayoutEntry<Field>& field : layout.Fields) CopyValue(field.Info->GetValueType(), field.AddressIn(to), field.AddressIn(from));
}

void RunAfterFill(const Layout& layout, void* object) {
    for (const auto& [callback, offset] : layout.PostLoadCallbacks) callback(static_cast<char*>(object) + offset);
}

void CopyRecord(const Type& type, void* to, void* from) {
    const Layout& layout = type.LayoutOf(to);
    const std::optional<Field>& singleField = type.Data().StoredAs;
    if (singleField) CopyValue(singleField->GetValueType(), singleField->Address(to), singleField->Address(from));
    CopyFieldsIn(layout, to, from);
    RunAfterFill(layout, to);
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

void CopyList(const ValueType& type, void* to, const void* from) {
    const ValueType& itemType = type.ElementType();
    const bool arePlainItems = itemType.Kind < ValueKind::Struct;  // kinds before Struct contain neither references nor other values
    if (arePlainItems) {
        type.Assign(to, from);
        return;
    }

    // Copy the items one by one, so that references to copied objects refer to the copies.
    const std::size_t length = type.Length(from);
    if (!type.IsFixedSize) type.Resize(to, length);
    for (std::size_t i = 0; i < length; ++i) CopyValue(itemType, type.At(to, i), type.At(const_cast<void*>(from), i));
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
    const Type* objectType = nullptr;
    void* object = type.OwnedObject(from, objectType);  // also sets objectType
    if (!object) {
        type.Clear(to);
        return;
    }
    if (!objectType) throw InvalidOperationError("an owned object cannot be copied if its class has no Describe()");

    void* copy = type.MakeOwnedObject(to, *objectType);
    if (copy) CopyRecord(*objectType, copy, object);
}

void CopyValue(const ValueType& type, void* to, const void* from) {
    // Values that can contain references are not simply assigned, because references to copied objects have to be replaced.
    switch (type.Kind) {
        case ValueKind::Struct:
            CopyRecord(*type.DeclaredType, to, const_cast<void*>(from));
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
                CopyValue(type.ElementType(), type.EnsureContainedValue(to), contained);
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

CopiedComponent AddComponentCopy(SceneObject& objectCopy, Component& original, Origin origin) {
    Component& copy = SceneInternals::AddWithoutHooks(objectCopy, original.GetType(), origin);
    SceneInternals::SetEnabledFlag(copy, original.IsEnabled());
    Objects::CurrentCopy(original) = &copy;
    return {&original, &copy};
}

// Copies the objects and components of a tree, but not the fields of the components. Adds each component that may have fields, together
// with its copy, to `copiedComponents`.
SceneObject& MakeCopies(SceneObject& original, Origin origin, Transform* parent, std::vector<CopiedComponent>& copiedComponents) {
    Transform& transform = original.GetTransform();
    const bool hasRectTransform = &transform.GetType() != &TypeOf<Transform>();
    SceneObject& copy = SceneInternals::MakeWithoutHooks(original.Name(), origin, hasRectTransform);
    CopySettings(copy, original);
    SceneInternals::AttachWithoutHooks(copy.GetTransform(), parent);
    SceneInternals::CopyPose(copy.GetTransform(), transform);

    // Remember the copy of each object and component, so that CopyReference() can find it.
    Objects::CurrentCopy(original) = &copy;
    Objects::CurrentCopy(transform) = &copy.GetTransform();
    if (hasRectTransform) copiedComponents.push_back({&transform, &copy.GetTransform()});

    // Component 0 is the transform, which exists already.
    for (std::size_t i = 1; i < original.Components().size(); ++i)
        copiedComponents.push_back(AddComponentCopy(copy, *original.Components()[i], origin));
    for (Transform& child : transform.Children()) MakeCopies(child.GetSceneObject(), origin, &copy.GetTransform(), copiedComponents);
    return copy;
}

// dynamic_cast<void*> returns the address of the whole object, which LayoutOf() needs.
void CopyComponentFields(const CopiedComponent& component) {
    void* to = dynamic_cast<void*>(component.Copy);
    void* from = dynamic_cast<void*>(component.Original);
    const Layout& layout = component.Copy->GetType().LayoutOf(to);
    CopyFieldsIn(layout, to, from);
}

// Calls the functions that the classes of the component have registered with AfterFieldsLoaded().
void RunAfterFill(Component& component) {
    void* object = dynamic_cast<void*>(&component);
    RunAfterFill(component.GetType().LayoutOf(object), object);
}

void ResetCurrentCopies(SceneObject& original) {
    Objects::CurrentCopy(original) = nullptr;
    for (Component* component : original.Components()) Objects::CurrentCopy(*component) = nullptr;
    for (Transform& child : original.GetTransform().Children()) ResetCurrentCopies(child.GetSceneObject());
}

// The components of a copied object have the same order as those of the original.
Component& FindComponentCopy(const SceneObject& objectCopy, const Component& original) {
    const std::vector<Component*>& components = original.GetSceneObject().Components();
    const auto index = std::find(components.begin(), components.end(), &original) - components.begin();
    return *objectCopy.Components()[static_cast<std::size_t>(index)];
}

// Sets the parent or the scene of a copy, and its pose.
void PlaceCopy(SceneObject& copy, const Transform& original, const CopyOptions& options) {
    Transform& transform = copy.GetTransform();
    if (options.KeepWorldPose) {
        // The copy has no parent yet, so its local pose is its world pose. Reparent() then keeps the world pose.
        transform.SetLocalPosition(original.Position());
        transform.SetLocalRotation(original.Rotation());
        transform.SetLocalScale(original.WorldScale());
    }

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
    // MakeCopies() stores the copy of each object in the original. These pointers are reset at the end, also after an exception.
    struct CopyingScope {
        SceneObject& Original;
        ~CopyingScope() { ResetCurrentCopies(Original); }
    } copyingScope{original};

    std::vector<CopiedComponent> copiedComponents;
    SceneObject& copy = MakeCopies(original, origin, nullptr, copiedComponents);

    // Copy the fields after all objects exist, because they may refer to each other.
    for (const CopiedComponent& component : copiedComponents) CopyComponentFields(component);
    for (const CopiedComponent& component : copiedComponents) RunAfterFill(*component.Copy);
    return copy;
}

void CopyFields(Object& to, Object& from) { CopyRecord(from.GetType(), dynamic_cast<void*>(&to), dynamic_cast<void*>(&from)); }

Object& CopyTree(Object* original, const CopyOptions& options) {
    if (!original) throw ArgumentNullError("original", "Instantiate: there is no template");
    auto* originalComponent = Cast<Component>(original);
    auto* originalRoot = originalComponent ? &originalComponent->GetSceneObject() : Cast<SceneObject>(original);
    if (!originalRoot) throw ArgumentError("original", "Instantiate: '" + original->Name() + "' is neither a scene object nor a component");

    // Copy the whole object, even if `original` is only one of its components.
    const Origin origin = options.Parent ? SceneInternals::OriginOf(*options.Parent) : Origin::Runtime;
    SceneObject& copy = CopyWithoutHooks(*originalRoot, origin);
    copy.SetName(originalRoot->Name() + "(Clone)");

    Object* copyOfOriginal = &copy;
    if (originalComponent) copyOfOriginal = &FindComponentCopy(copy, *originalComponent);

    PlaceCopy(copy, originalRoot->GetTransform(), options);
    SceneInternals::UpdateActiveState(copy);  // if the copy is active, this calls OnWake() and OnEnable()
    return *copyOfOriginal;
}

}  // namespace Engine
