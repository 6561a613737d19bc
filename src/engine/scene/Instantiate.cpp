#include "engine/scene/Instantiate.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {
namespace {

void CopyRecord(const Type& type, void* to, void* from);

// Redirects references within the tree to the copies: while a tree is copied, Objects::CopyOf() knows the copy of each of its objects.
void CopyValue(const ValueType& type, void* to, const void* from) {
    switch (type.Kind) {
        case ValueKind::Record:
            return CopyRecord(*type.DeclaredType, to, const_cast<void*>(from));
        case ValueKind::Reference: {
            Object* target = type.Target(from);
            Object* copy = target ? Objects::CurrentCopy(*target) : nullptr;
            if (copy)
                type.SetTarget(to, copy);
            else
                type.Assign(to, from);
            return;
        }
        case ValueKind::List: {
            const ValueType& item = type.Element();
            if (item.Kind < ValueKind::Record) return type.Assign(to, from);
            const std::size_t length = type.Length(from);
            if (!type.IsFixed) type.Resize(to, length);
            for (std::size_t i = 0; i < length; ++i) CopyValue(item, type.At(to, i), type.At(const_cast<void*>(from), i));
            return;
        }
        case ValueKind::Map:
            type.Clear(to);
            return type.ForEachEntry(from, [&](const void* key, const void* item) {
                type.AddEntry(to, [&](void* newKey, void* newItem) {
                    CopyValue(type.Key(), newKey, key);
                    CopyValue(type.Element(), newItem, item);
                });
            });
        case ValueKind::Optional:
            if (const void* content = type.ContainedValue(from))
                CopyValue(type.Element(), type.EnsureContainedValue(to), content);
            else
                type.Clear(to);
            return;
        case ValueKind::Owned: {
            const Type* actual = nullptr;
            void* object = type.OwnedObject(from, actual);
            if (!object) return type.Clear(to);
            if (!actual) throw InvalidOperationError("an owned object cannot be copied if its class has no Describe()");
            if (void* copy = type.MakeOwnedObject(to, *actual)) CopyRecord(*actual, copy, object);
            return;
        }
        default:
            return type.Assign(to, from);
    }
}

void RunAfterFill(const Layout& layout, void* object) {
    for (const auto& [work, offset] : layout.AfterFill) work(static_cast<char*>(object) + offset);
}

void CopyLayout(const Layout& layout, void* to, void* from) {
    for (const LayoutEntry<Field>& field : layout.Fields) CopyValue(field.Info->Value(), field.AddressIn(to), field.AddressIn(from));
}

void CopyRecord(const Type& type, void* to, void* from) {
    const Layout& layout = type.LayoutOf(to);
    if (const auto& whole = type.Data().StoredAs) CopyValue(whole->Value(), whole->Address(to), whole->Address(from));
    CopyLayout(layout, to, from);
    RunAfterFill(layout, to);
}

struct Pair {
    Component *Original, *Copy;
};

SceneObject& MakeCopies(SceneObject& original, Origin origin, Transform* parent, std::vector<Pair>& pairs) {
    Transform& transform = original.GetTransform();
    const bool hasRectTransform = &transform.GetType() != &TypeOf<Transform>();
    SceneObject& copy = SceneInternals::MakeWithoutHooks(original.Name(), origin, hasRectTransform);
    copy.SetLayer(original.Layer());
    copy.SetTag(original.Tag());
    copy.SetHideFlags(original.HideFlags());
    SceneInternals::SetActiveFlag(copy, original.IsActive());
    SceneInternals::AttachWithoutHooks(copy.GetTransform(), parent);
    SceneInternals::CopyPose(copy.GetTransform(), transform);
    Objects::CurrentCopy(original) = &copy;
    Objects::CurrentCopy(transform) = &copy.GetTransform();
    if (hasRectTransform) pairs.push_back({&transform, &copy.GetTransform()});
    for (std::size_t i = 1; i < original.Components().size(); ++i) {
        Component& component = *original.Components()[i];
        Component& componentCopy = SceneInternals::AddWithoutHooks(copy, component.GetType(), origin);
        SceneInternals::SetEnabledFlag(componentCopy, component.IsEnabled());
        Objects::CurrentCopy(component) = &componentCopy;
        pairs.push_back({&component, &componentCopy});
    }
    for (Transform& child : transform.Children()) MakeCopies(child.GetSceneObject(), origin, &copy.GetTransform(), pairs);
    return copy;
}

void ForgetCopies(SceneObject& original) {
    Objects::CurrentCopy(original) = nullptr;
    for (Component* component : original.Components()) Objects::CurrentCopy(*component) = nullptr;
    for (Transform& child : original.GetTransform().Children()) ForgetCopies(child.GetSceneObject());
}

}  // namespace

SceneObject& CopyWithoutHooks(SceneObject& original, Origin origin) {
    std::vector<Pair> pairs;
    struct Forget {
        SceneObject& Original;
        ~Forget() { ForgetCopies(Original); }
    } forget{original};
    SceneObject& copy = MakeCopies(original, origin, nullptr, pairs);
    for (const Pair& pair : pairs) {
        void* to = dynamic_cast<void*>(pair.Copy);
        CopyLayout(pair.Copy->GetType().LayoutOf(to), to, dynamic_cast<void*>(pair.Original));
    }
    for (const Pair& pair : pairs) {
        void* to = dynamic_cast<void*>(pair.Copy);
        RunAfterFill(pair.Copy->GetType().LayoutOf(to), to);
    }
    return copy;
}

void CopyFields(Object& to, Object& from) { CopyRecord(from.GetType(), dynamic_cast<void*>(&to), dynamic_cast<void*>(&from)); }

Object& CopyTree(Object* original, const CopyOptions& place) {
    if (!original) throw ArgumentNullError("original", "Instantiate: there is no template");
    auto* component = Cast<Component>(original);
    auto* source = component ? &component->GetSceneObject() : Cast<SceneObject>(original);
    if (!source) throw ArgumentError("original", "Instantiate: '" + original->Name() + "' is neither a scene object nor a component");

    SceneObject& copy = CopyWithoutHooks(*source, place.Parent ? SceneInternals::OriginOf(*place.Parent) : Origin::Runtime);
    copy.SetName(source->Name() + "(Clone)");
    Object* result = &copy;
    if (component) {
        const auto& originals = source->Components();
        const auto index = std::find(originals.begin(), originals.end(), component) - originals.begin();
        result = copy.Components()[static_cast<std::size_t>(index)];
    }

    Transform& transform = copy.GetTransform();
    if (place.KeepWorldPose) {
        transform.SetLocalPosition(source->GetTransform().Position());
        transform.SetLocalRotation(source->GetTransform().Rotation());
        transform.SetLocalScale(source->GetTransform().WorldScale());
    }
    if (place.Parent)
        SceneInternals::Reparent(transform, place.Parent.Get(), place.KeepWorldPose);
    else
        SceneInternals::MoveToScene(copy, &Scenes::GetOrCreateActive());
    if (place.Position) transform.SetPosition(*place.Position);
    if (place.Rotation) transform.SetRotation(*place.Rotation);
    SceneInternals::UpdateActiveState(copy);
    return *result;
}

}  // namespace Engine
