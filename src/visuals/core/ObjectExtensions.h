#pragma once
#include <string>
#include <type_traits>
#include <vector>

#include "engine/json/JsonSerializer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

// What the visual components ask of objects and lists.
namespace Brindle::Framework::Core::Extensions {

struct ObjectExtensions {
    template <class T> static bool IsNullOrDestroyed(const Engine::Ref<T>& value) { return !value; }
    static void DestroySave(Engine::Ref<Engine::Object> object) {  // none is harmless
        if (object) Engine::Destroy(object);
    }

    // The object's own ones first, then those below, depth first, of active objects or of all. Inactive itself, it still gives its first.
    template <class T> static std::vector<T*> GetComponentsWithChildren(const Engine::SceneObject& object, bool includeInactive) {
        std::vector<T*> found;
        object.GetBelow(found, includeInactive);
        if (found.empty())
            if (T* own = object.Get<T>()) found.push_back(own);
        return found;
    }
    template <class T> static std::vector<T*> GetComponentsInHierarchy(const Engine::SceneObject& object, bool includeInactive) {
        const Engine::Transform* top = &object.GetTransform();
        while (top->Parent()) top = top->Parent();
        return GetComponentsWithChildren<T>(top->GetSceneObject(), includeInactive);
    }

    template <class T> static constexpr bool IsSimple() {  // a number, an enumeration or a text, which may be missing
        if constexpr (requires(T value) { *value, value.has_value(); })
            return IsSimple<typename T::value_type>();
        else
            return std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string>;
    }
    template <class T> static constexpr bool IsSimpleType() {  // what is handed on by value
        return !std::is_pointer_v<T> && !std::is_polymorphic_v<T>;
    }
    // What its type declares for saves, also behind pointers; what cannot be saved is an Error.
    template <class T> static T DeepClone(const T& value) {
        const Engine::JsonSerializer serializer;
        return serializer.Read<T>(serializer.Write(value));
    }
};

}  // namespace Brindle::Framework::Core::Extensions
