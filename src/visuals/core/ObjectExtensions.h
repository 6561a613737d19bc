#pragma once
#include <string>
#include <type_traits>
#include <vector>

#include "engine/json/JsonSerializer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Brindle::Framework::Core::Extensions {

struct ObjectExtensions {
    template <class T> static bool IsNullOrDestroyed(const Engine::Ref<T>& value) { return !value; }
    static void DestroySave(Engine::Ref<Engine::Object> object) {  // null is ignored
        if (object) Engine::Destroy(object);
    }

    // Returns the components of type T on the object and its descendants, depth first. Inactive objects are skipped unless includeInactive
    // is true. If no component is found, the first T on the object itself is returned, even if the object is inactive.
    template <class T> static std::vector<T*> GetComponentsWithChildren(const Engine::SceneObject& object, bool includeInactive) {
        std::vector<T*> components;
        object.GetAllInTree(components, includeInactive);
        if (components.empty()) {
            T* ownComponent = object.Get<T>();
            if (ownComponent) components.push_back(ownComponent);
        }
        return components;
    }
    // Returns the components of type T in the whole tree that contains the object, starting at the topmost ancestor.
    template <class T> static std::vector<T*> GetComponentsInHierarchy(const Engine::SceneObject& object, bool includeInactive) {
        const Engine::Transform* root = &object.GetTransform();
        while (root->Parent()) root = root->Parent();
        return GetComponentsWithChildren<T>(root->GetSceneObject(), includeInactive);
    }

    // Returns true for bools, numbers, enums and strings, also in a std::optional.
    template <class T> static constexpr bool IsSimple() {
        if constexpr (requires(T value) { *value, value.has_value(); })
            return IsSimple<typename T::value_type>();
        else
            return std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string>;
    }
    template <class T> static constexpr bool IsSimpleType() { return !std::is_pointer_v<T> && !std::is_polymorphic_v<T>; }

    // Copies the value by writing it to JSON and reading it again. Fields that are not written to JSON are not copied.
    template <class T> static T DeepClone(const T& value) {
        const Engine::JsonSerializer serializer;
        return serializer.Read<T>(serializer.Write(value));
    }
};

}  // namespace Brindle::Framework::Core::Extensions
