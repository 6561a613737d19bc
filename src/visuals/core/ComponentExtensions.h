#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/core/Text.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
class Image;
class RectTransform;
}  // namespace Engine

// Utilities for objects, rectangles, images, colours and strings. A function does nothing if a Ref argument is null.
namespace Brindle::Framework::Core::Extensions {

struct BrindleComponentExtensions {
    using Rectangle = Engine::Ref<Engine::RectTransform>;
    using Object = Engine::Ref<Engine::SceneObject>;

    // Changes the pivot without moving the rectangle. The rectangle must not be scaled, rotated or stretched by its anchors.
    static void SetPivot(Rectangle rectTransform, Engine::Vec2 pivot);
    // Returns the anchored position that puts the pivot of `to` over the pivot of `from` or, with centerX, over the horizontal centre of
    // `from`. `to` must not be scaled or rotated. With centerX, the same applies to `from`, and the pivot and the anchor of `from` must
    // have the same x. Without a camera, returns the current position of `to`.
    static Engine::Vec2 SwitchToRectTransform(const Engine::RectTransform& from, const Engine::RectTransform& to, bool centerX = false);
    static void SetFillParent(Engine::RectTransform& rectTransform);
    static void CopyFrom(Engine::RectTransform& rectTransform, const Engine::RectTransform& other);
    static void CopySize(Engine::RectTransform& rectTransform, const Engine::RectTransform& other);
    static void CopyFrom(Engine::Image& image, const Engine::Image& other);

    template <class T> static T* GetComponentInChildrenByName(const Engine::SceneObject& object, std::string_view name) {
        std::vector<T*> components;
        object.GetAllInTree(components);
        for (T* component : components)
            if (component->GetSceneObject().Name() == name) return component;
        return nullptr;
    }
    static void Activate(Object object);
    static void Deactivate(Object object);
    static int X(Engine::Vec3 vector) { return static_cast<int>(vector.x); }
    static int Y(Engine::Vec3 vector) { return static_cast<int>(vector.y); }
    static void EnableChildern(Engine::Ref<Engine::Transform> transform);
    static void DisableChildern(Engine::Ref<Engine::Transform> transform);

    // Returns all active objects with this tag, sorted by name.
    static std::vector<Engine::SceneObject*> FindSceneObjectsOfTag(std::string_view tag);
    // Returns all active objects with a component of type T, sorted by name. An object with two such components appears twice.
    template <class T> static std::vector<Engine::SceneObject*> FindSceneObjectsWithComponent() {
        std::vector<T*> components;
        Engine::Scenes::FindAll(components);
        std::vector<Engine::SceneObject*> objects;
        for (T* component : components) objects.push_back(&component->GetSceneObject());
        return Sorted(std::move(objects));
    }
    static int CompareSceneObjects(const Engine::SceneObject& a, const Engine::SceneObject& b) { return a.Name().compare(b.Name()); }
    // Returns a direct child with this tag, or null. An empty tag finds nothing.
    static Engine::SceneObject* FindChildByTag(Engine::Ref<Engine::Transform> parent, std::string_view tag);

    // Starts a routine on the component, which runs the action after `delay` seconds of game time.
    static Engine::RoutineHandle Execute(Engine::Component& component, Engine::Callback<void()> action, float delay) {
        return component.StartRoutine(ExecuteAfterTime(std::move(action), delay));
    }
    static Engine::Routine ExecuteAfterTime(Engine::Callback<void()> action, float delay);

private:
    static std::vector<Engine::SceneObject*> Sorted(std::vector<Engine::SceneObject*> objects);
};

struct ColorExtensions {
    static std::string ToHexString(Engine::Color color);  // "#FF7F00", without alpha
    static Engine::Color WithAlpha(Engine::Color color, float alpha) { return color.WithAlpha(alpha); }
};

struct StringExtensions {
    // Returns the first number in the text, such as 7 for "level-07", or 0 if there is none or the number is too large.
    static int ExtractNumber(std::string_view text);
    static float ExtractDecimalNumber(std::string_view text);  // ignores decimal places: returns 1 for "1.5"
    static std::string Format(std::string_view pattern, std::initializer_list<Engine::TextArgument> arguments) {
        return Engine::Text::Format(pattern, arguments);
    }
};

}  // namespace Brindle::Framework::Core::Extensions
