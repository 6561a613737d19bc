#pragma once
#include <array>
#include <string>

#include "engine/content/DataAsset.h"
#include "engine/core/EnumName.h"
#include "engine/core/Value.h"

namespace Orvik::View::Window {

// If preloading is turned off, all windows are treated as LoadAndDestroy.
enum class WindowPreloadSetting : int {
    Preload = 0,         // loaded in advance, kept after closing
    LoadAndStore = 1,    // loaded when the window is opened for the first time, kept after closing
    LoadAndDestroy = 2,  // loaded whenever the window is opened, destroyed after closing
};
inline std::array<Engine::EnumName, 3> EnumNames(WindowPreloadSetting) {
    return {{{"Preload", 0}, {"LoadAndStore", 1}, {"LoadAndDestroy", 2}}};
}

// Hide: closed windows are made invisible. Deactivate: the scene objects of closed windows are deactivated.
enum class WindowHidingBehaviour : int { Hide = 0, Deactivate = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(WindowHidingBehaviour) { return {{{"Hide", 0}, {"Deactivate", 1}}}; }

class WindowDefinition : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<WindowDefinition>& type);
    std::string ID;
    std::string ResourcePath;  // path of a template that has a BaseWindowController on its root object
    WindowPreloadSetting PreloadSetting = WindowPreloadSetting::Preload;
    WindowHidingBehaviour PoolingBehaviour = WindowHidingBehaviour::Hide;
};

struct WindowReturnData {
    Engine::Ref<Window::WindowDefinition> WindowDefinition;
    int UniqueID = 0;
    Engine::Value Result;
    template <class T> bool TryCastResult(T& typedResult) const {
        const T* result = Result.As<T>();
        typedResult = result ? *result : T();
        return result != nullptr;
    }
};

// The result that a window returns when the back key closes it.
class ACustomReturnValue : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ACustomReturnValue>& type);
    virtual Engine::Value GetValue() const = 0;
};
template <class T> class ACustomReturnValueOf : public ACustomReturnValue {
public:
    static void Describe(Engine::TypeBuilder<ACustomReturnValueOf>& type);
    Engine::Value GetValue() const override { return Value; }
    T Value{};
};
class BoolReturnValue : public ACustomReturnValueOf<bool> {
public:
    static void Describe(Engine::TypeBuilder<BoolReturnValue>& type);
};
class IntReturnValue : public ACustomReturnValueOf<int> {
public:
    static void Describe(Engine::TypeBuilder<IntReturnValue>& type);
};
class StringReturnValue : public ACustomReturnValueOf<std::string> {
public:
    static void Describe(Engine::TypeBuilder<StringReturnValue>& type);
};

}  // namespace Orvik::View::Window
