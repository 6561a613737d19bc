#pragma once
#include <string>
#include <vector>

#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Orvik::Utils {

// Base of components that exist only once. The instance survives scene changes if its object has no parent. GetInstance() creates the
// instance if necessary; further instances destroy themselves. When the instance is destroyed without DestroyTemporarily(), the application
// is assumed to be quitting, and GetInstance() returns null from then on.
template <class T> class Singleton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Singleton>& type) {
        type.template Name<T>("Orvik.Utils.Singleton").template Base<Component>();
    }

    static T* Instance() { return StaticState().Instance.Get(); }
    static T* GetInstance() {
        Statics& statics = StaticState();
        if (statics.ApplicationIsQuitting) return nullptr;
        if (!statics.Instance) statics.Instance = Engine::Scenes::FindFirst<T>();
        if (!statics.Instance) {
            const std::string name = std::string(Prefix) + std::string(Engine::TypeOf<T>().ShortName());
            T& created = Engine::SceneObject::Make(name).template Add<T>();
            statics.Instance = &created;
        }
        return Instance();
    }
    void DestroyTemporarily() {
        _temporaryDestroy = true;
        Engine::Destroy(this);
    }

protected:
    virtual void Initialize() {}
    void OnWake() override {
        T* self = static_cast<T*>(this);
        if (Instance() && Instance() != self) {
            _isDuplicate = true;
            Engine::Destroy(this);
            return;
        }
        Engine::SceneObject& object = GetSceneObject();
        const bool hasPrefix = object.Name().find("(singleton)") != std::string::npos;
        if (!hasPrefix) object.SetName(std::string(Prefix) + object.Name());
        if (!object.GetTransform().Parent()) Engine::Scenes::KeepAcrossScenes(object);
        StaticState().Instance = self;
        Initialize();
    }
    void OnDestroy() override {
        if (!_isDuplicate && !_temporaryDestroy) StaticState().ApplicationIsQuitting = true;
    }

private:
    static constexpr std::string_view Prefix = "(singleton) ";
    struct Statics {
        Engine::Ref<T> Instance;
        bool ApplicationIsQuitting = false;
    };
    static Statics& StaticState() {
        static constinit Engine::Resettable<Statics> statics;
        return *statics;
    }
    bool _temporaryDestroy = false, _isDuplicate = false;
};

}  // namespace Orvik::Utils
