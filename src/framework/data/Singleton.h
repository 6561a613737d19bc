#pragma once
#include <string>
#include <vector>

#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Orvik::Utils {

// A component with only one instance, which survives scene changes. GetInstance() creates it if necessary; further instances destroy
// themselves. If the instance is destroyed other than by DestroyTemporarily(), the application is assumed to be quitting, and GetInstance()
// returns null from then on.
template <class T> class Singleton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Singleton>& type) {
        type.template Name<T>("Orvik.Utils.Singleton").template Base<Component>();
    }

    static T* Instance() { return StaticState().Instance.Get(); }  // may be null, does not create the instance
    static T* GetInstance() {
        if (StaticState().ApplicationIsQuitting) return nullptr;
        if (!StaticState().Instance) StaticState().Instance = Engine::Scenes::FindFirst<T>();
        if (!StaticState().Instance)
            StaticState().Instance =
                &Engine::SceneObject::Make(std::string(Prefix) + std::string(Engine::TypeOf<T>().ShortName())).template Add<T>();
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
        if (object.Name().find("(singleton)") == std::string::npos) object.SetName(std::string(Prefix) + object.Name());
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
        static constinit Engine::ProcessState<Statics> statics;
        return *statics;
    }
    bool _temporaryDestroy = false, _isDuplicate = false;
};

}  // namespace Orvik::Utils
