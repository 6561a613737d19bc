#pragma once
#include <array>

#include "engine/core/Error.h"
#include "engine/core/Routine.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "framework/core/AGame.h"
#include "framework/core/LoadingRoutine.h"

// Base classes for managers. T is the type under which the manager is registered in AGame: the manager's class or one of its interfaces.
//
//     base                          is registered                              destroy protection is applied
//     AService<T>                   when it wakes                              never
//     AServiceManager<T>            when it wakes, if _RegInGlobalManager      when it wakes
//     ALoadableServiceManager<T>    in OnLoaded(), if _RegInGlobalManager      before loading
namespace Orvik::Core {

class ABaseService : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ABaseService>& type) { type.Base<Component>(); }
    // Returns true if the manager moves its scene object below the root object of the game when it wakes.
    virtual bool MovesUnderGlobalManagerOnWake() const { return false; }

protected:
    template <class T> void RegisterService() { AGame::RegisterService<T>(Engine::Value(this)); }
    // If another service is registered for T, that service stays registered.
    template <class T> void UnRegisterService() { AGame::UnregisterService<T>(Engine::Value(this)); }
};

template <class T> class ABaseServiceOf : public ABaseService {
public:
    static void Describe(Engine::TypeBuilder<ABaseServiceOf>& type) {
        type.template Name<T>("Orvik.Core.ABaseService").template Base<ABaseService>();
    }

protected:
    virtual void RegisterService() { ABaseService::RegisterService<T>(); }
    virtual void UnRegisterService() { ABaseService::UnRegisterService<T>(); }
};

template <class T> class AService : public ABaseServiceOf<T> {
public:
    static void Describe(Engine::TypeBuilder<AService>& type) {
        type.template Name<T>("Orvik.Core.AService").template Base<ABaseServiceOf<T>>();
    }

protected:
    void OnWake() override { this->RegisterService(); }
    void OnDestroy() override { this->UnRegisterService(); }
};

// Whether and how a manager survives when its scene is unloaded.
enum class DestroyProtectionType : std::int32_t { None = 0, MoveUnderGlobalManager = 1, KeepAcrossScenes = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(DestroyProtectionType) {
    return {{{"None", 0}, {"MoveUnderGlobalManager", 1}, {"KeepAcrossScenes", 2}}};
}
void ApplyDestroyProtection(Engine::Component& manager, DestroyProtectionType type);

template <class T> class ABaseServiceManager : public ABaseServiceOf<T> {
public:
    using DestroyProtectionType = Core::DestroyProtectionType;
    static void Describe(Engine::TypeBuilder<ABaseServiceManager>& type) {
        type.template Name<T>("Orvik.Core.ABaseServiceManager")
            .template Base<ABaseServiceOf<T>>()
            .template Field<&ABaseServiceManager::_RegInGlobalManager>("_RegInGlobalManager")
            .template Field<&ABaseServiceManager::_DestroyProtectionType>("_DestroyProtectionType");
    }
    bool MovesUnderGlobalManagerOnWake() const override {
        return ApplyDestroyProtectionInAwake() && _DestroyProtectionType == DestroyProtectionType::MoveUnderGlobalManager;
    }

protected:
    virtual bool ApplyDestroyProtectionInAwake() const = 0;
    void OnWake() override {
        if (ApplyDestroyProtectionInAwake()) ApplyDestroyProtectionType();
    }
    void OnDestroy() override { this->UnRegisterService(); }
    virtual void OnLoaded() {
        if (_RegInGlobalManager) this->RegisterService();
    }
    void ApplyDestroyProtectionType() { ApplyDestroyProtection(*this, _DestroyProtectionType); }

    bool _RegInGlobalManager = true;
    DestroyProtectionType _DestroyProtectionType = DestroyProtectionType::MoveUnderGlobalManager;
};

template <class T> class AServiceManager : public ABaseServiceManager<T> {
public:
    static void Describe(Engine::TypeBuilder<AServiceManager>& type) {
        type.template Name<T>("Orvik.Core.AServiceManager").template Base<ABaseServiceManager<T>>();
    }

protected:
    bool ApplyDestroyProtectionInAwake() const override { return true; }
    void OnWake() override {
        ABaseServiceManager<T>::OnWake();
        this->OnLoaded();
    }
};

template <class T> class ALoadableServiceManager : public ABaseServiceManager<T>, public virtual IHasLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<ALoadableServiceManager>& type) {
        type.template Name<T>("Orvik.Core.ALoadableServiceManager").template Base<ABaseServiceManager<T>>();
    }
    Engine::Routine LoadingRoutine() override {
        this->ApplyDestroyProtectionType();
        ServiceLoadingProgress = 0;
        co_await ServiceLoadingRoutine();
        ServiceLoadingProgress = 1;
        if (!OnLoadedCalledManually()) this->OnLoaded();
    }
    float GetLoadingProgress() const override { return ServiceLoadingProgress; }

protected:
    bool ApplyDestroyProtectionInAwake() const override { return false; }
    virtual bool OnLoadedCalledManually() const { return false; }  // true if the manager calls OnLoaded() itself
    virtual Engine::Routine ServiceLoadingRoutine() = 0;           // may raise ServiceLoadingProgress from 0 to 1

    float ServiceLoadingProgress = 0;
};

}  // namespace Orvik::Core
