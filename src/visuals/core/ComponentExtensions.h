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

// Utilities for objects, rectangles, colours and strings. A Ref that is passed to them may be null.
namespace Brindle::Framework::Core::Extensions {

struct BrindleComponentExtensions {
    using Rectangle = Engine::Ref<Engine::RectTransform>;
    using Object = Engine::Ref<Engine::SceneObject>;

    static void SetPivot(Rectangle rectTransform, Engine::Vec2 pivot);  // without moving the rectangle
    // The anchored position that puts "to" over "from" on the screen.
    static Engine::Vec2 SwitchToRectTransform(const Engine::RectTransform& from, const Engine::RectTransform& to, bool centerX = false);
    static void SetFillParent(Engine::RectTransform& rectTransform);
    static void CopyFrom(Engine::RectTransform& rectTransform, const Engine::RectTransform& other);
    static void CopySize(Engine::RectTransform& rectTransform, const Engine::RectTransform& other);
    static void CopyFrom(Engine::Image& image, const Engine::Image& other);

    template <class T> static T* GetComponentInChildrenByName(const Engine::SceneObject& object, std::string_view name) {
        std::vector<T*> all;
        object.GetAllInTree(all);
        for (T* component : all)
            if (component->GetSceneObject().Name() == name) return component;
        return nullptr;
    }
    static void Activate(Object object);
    static void Deactivate(Object object);
    static int X(Engine::Vec3 vector) { return static_cast<int>(vector.x); }
    static int Y(Engine::Vec3 vector) { return static_cast<int>(vector.y); }
    static void EnableChildern(Engine::Ref<Engine::Transform> transform);
    static void DisableChildern(Engine::Ref<Engine::Transform> transform);

    // These two functions return only active objects, sorted by name.
    static std::vector<Engine::SceneObject*> FindSceneObjectsOfTag(std::string_view tag);
    template <class T> static std::vector<Engine::SceneObject*> FindSceneObjectsWithComponent() {
        std::vector<T*> components;
        Engine::Scenes::FindAll(components);
        std::vector<Engine::SceneObject*> objects;
        for (T* component : components) objects.push_back(&component->GetSceneObject());
        return Sorted(std::move(objects));
    }
    static int CompareSceneObjects(const Engine::SceneObject& a, const Engine::SceneObject& b) { return a.Name().compare(b.Name()); }
    static Engine::SceneObject* FindChildByTag(Engine::Ref<Engine::Transform> parent, std::string_view tag);  // direct children only

    // Runs the action after `delay` scaled seconds, unless the component is deactivated or destroyed before.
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
    static int ExtractNumber(std::string_view text);           // the first run of digits; 0 if there is none or the number is too large
    static float ExtractDecimalNumber(std::string_view text);  // also reads only the first run of digits: 1 for "1.5"
    static std::string Format(std::string_view pattern, std::initializer_list<Engine::TextArgument> arguments) {
        return Engine::Text::Format(pattern, arguments);
    }
};

}  // namespace Brindle::Framework::Core::Extensions
