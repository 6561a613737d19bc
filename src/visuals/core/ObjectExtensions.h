#pragma once
#include <string>
#include <type_traits>
#include <vector>

#include "engine/json/JsonSerializer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

// Utilities for objects and their components.
namespace Brindle::Framework::Core::Extensions {

struct ObjectExtensions {
    template <class T> static bool IsNullOrDestroyed(const Engine::Ref<T>& value) { return !value; }
    static void DestroySave(Engine::Ref<Engine::Object> object) {  // null is ignored
        if (object) Engine::Destroy(object);
    }

    // The components of the object and its descendants, depth first. Inactive objects are skipped unless includeInactive is true. If that
    // leaves no component, the result is the object's own first one, even if the object is inactive.
    template <class T> static std::vector<T*> GetComponentsWithChildren(const Engine::SceneObject& object, bool includeInactive) {
        std::vector<T*> found;
        object.GetAllInTree(found, includeInactive);
        if (found.empty())
            if (T* own = object.Get<T>()) found.push_back(own);
        return found;
    }
    template <class T> static std::vector<T*> GetComponentsInHierarchy(const Engine::SceneObject& object, bool includeInactive) {
        const Engine::Transform* top = &object.GetTransform();
        while (top->Parent()) top = top->Parent();
        return GetComponentsWithChildren<T>(top->GetSceneObject(), includeInactive);
    }

    template <class T> static constexpr bool IsSimple() {  // a number, enum or string, or an optional one
        if constexpr (requires(T value) { *value, value.has_value(); })
            return IsSimple<typename T::value_type>();
        else
            return std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string>;
    }
    template <class T> static constexpr bool IsSimpleType() {  // value types
        return !std::is_pointer_v<T> && !std::is_polymorphic_v<T>;
    }
    // Copies all fields that are saved, also behind pointers, by writing them to JSON and back. Throws an Error if T cannot be saved.
    template <class T> static T DeepClone(const T& value) {
        const Engine::JsonSerializer serializer;
        return serializer.Read<T>(serializer.Write(value));
    }
};

}  // namespace Brindle::Framework::Core::Extensions
