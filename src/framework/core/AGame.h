#pragma once
#include <memory>
#include <string>
#include <unordered_map>

#include "engine/core/Promise.h"
#include "engine/core/Routine.h"
#include "engine/core/Type.h"
#include "engine/core/Value.h"
#include "engine/scene/Component.h"
#include "framework/core/HookList.h"
#include "framework/core/Hooks.h"

namespace Engine {
class Camera;
class Canvas;
}  // namespace Engine

namespace Orvik::Core::Versions {
class GameVersion;
}
namespace Orvik::Core {

// The root object of the running game: the registry of services by type, promises for those that are still to come, the global
// hooks (framework/core/Hooks.h), one-shot actions for the end of the frame and the queue of actions for the main thread.
//
//     AGame::RegisterService<IWallet>(this);
//     if (auto* wallet = AGame::Service<IWallet>()) wallet->Add(5);
//     AGame::WhenService<IWallet>().Then({this, &Shop::OnWallet});
//
// It exists once for the whole run. Once it is destroyed, registrations and actions are ignored and lookups answer none.
class AGame : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AGame>& type);

    static AGame* Instance();
    static bool HasInstance();

    template <class T> static void RegisterService(const Engine::Value& service) {
        if (IsQuitting()) return;
        if (service.IsNone()) ThrowNoService(Engine::DottedName(Engine::RawTypeName<T>()));
        if (AGame* game = Root()) game->RegisterGameService<T>(service);
    }
    template <class T> static Engine::Value UnregisterService() {
        AGame* game = Root();
        return game ? game->UnregisterGameService<T>() : Engine::Value();
    }
    template <class T> static bool UnregisterService(const Engine::Value& service) {
        AGame* game = Root();
        return game && game->UnregisterGameService<T>(service);
    }
    template <class T> static T* Service() {
        const AGame* game = Root();
        return game ? game->GetService<T>() : nullptr;
    }
    template <class T> static T& NeededService() {  // for a call that cannot go on without it: none ends it with an error
        if (T* service = Service<T>()) return *service;
        ThrowMissingService(Engine::DottedName(Engine::RawTypeName<T>()));
    }
    template <class T> static bool TryGetService(T*& service) { return (service = Service<T>()) != nullptr; }
    template <class T> static bool IsServiceRegistered() {
        const AGame* game = Root();
        return game && game->IsGameServiceRegistered<T>();
    }
    template <class T> static bool IsServiceRegisteredWith(const Engine::Value& service) {
        const AGame* game = Root();
        return game && game->IsGameServiceRegisteredWith<T>(service);
    }
    template <class T> static Engine::Promise<Engine::Ref<T>> WhenService() {
        AGame* game = Root();
        return game ? game->WhenGameService<T>() : Engine::Promise<Engine::Ref<T>>();
    }
    template <class T> static void AddOnServiceCallback(Engine::Callback<void(Engine::Ref<T>)> callback) {
        if (Root()) WhenService<T>().Then(std::move(callback));
    }
    template <class T> static void RemoveOnServiceCallback(const Engine::Callback<void(Engine::Ref<T>)>& callback) {
        if (AGame* game = Root(); game && !game->GetService<T>())
            if (auto* caster = game->CasterOf<T>()) caster->TargetPromise.Remove(callback);
    }

    static void CallOnMainThread(Engine::Callback<void()> action);  // from any thread; runs in the next per-frame pass
    static void AddEOFCallback(Engine::Callback<void()> action);    // once, at the end of this frame; an equal one is ignored
    static bool RemoveEOFCallback(const Engine::Callback<void()>& action);
    static bool ContainsEOFCallback(const Engine::Callback<void()>& action);

    // A world position as the world camera sees it, in the world space of the canvas's camera at the canvas's depth.
    static Engine::Vec3 TransformPositionToUISpace(Engine::Vec3 worldPosition, const Engine::Camera& worldCamera,
                                                   const Engine::Canvas& canvas);

    template <class T> void RegisterGameService(const Engine::Value& service) { Register(Engine::TypeKey<T>(), service); }
    template <class T> Engine::Value UnregisterGameService() {
        if (!GetService<T>()) return {};
        return Unregister(Engine::TypeKey<T>());
    }
    template <class T> bool UnregisterGameService(const Engine::Value& service) {
        if (!GetService<T>() || !IsGameServiceRegisteredWith<T>(service)) return false;
        Unregister(Engine::TypeKey<T>());
        return true;
    }
    template <class T> bool IsGameServiceRegistered() const { return Find(Engine::TypeKey<T>()) != nullptr; }
    template <class T> bool IsGameServiceRegisteredWith(const Engine::Value& service) const {
        const Engine::Value* entry = Find(Engine::TypeKey<T>());
        return entry && IsSame(*entry, service);
    }
    template <class T> T* GetService() const {  // an entry that is no T reads as absent
        const Engine::Value* entry = Find(Engine::TypeKey<T>());
        return entry ? const_cast<T*>(entry->As<T>()) : nullptr;
    }
    template <class T> bool TryGetGameService(T*& service) const { return (service = GetService<T>()) != nullptr; }
    template <class T> Engine::Promise<Engine::Ref<T>> WhenGameService() {
        if (T* service = GetService<T>()) {
            const Engine::Promise<Engine::Ref<T>> kept;
            kept.Resolve(service);
            return kept;
        }
        std::unique_ptr<PromiseCaster>& caster = _promises[Engine::TypeKey<T>()];
        if (!caster) caster = std::make_unique<PromiseCasterOf<T>>();
        return static_cast<PromiseCasterOf<T>&>(*caster).TargetPromise;
    }

    const std::string& LogHeader() const;  // "[KelmarGame] "
    Engine::Ref<Versions::GameVersion> GameVersion() const { return _GameVersion; }
    void SetGameVersion(Engine::Ref<Versions::GameVersion> version) { _GameVersion = version; }

    virtual bool UseKeepAcrossScenes() const = 0;
    virtual bool IsFirstOpenInCurrentVersion() const = 0;

protected:
    AGame();
    void OnWake() override;
    void OnFrame() override;
    void OnDestroy() override;
    virtual void OnApplicationPause(bool isPaused);
    virtual void OnApplicationQuit();
    virtual void Initialize() {}
    virtual void OnServiceRegistered(const void* /*typeKey*/, const Engine::Value& /*service*/) {}
    virtual void OnServiceUnregistered(const void* /*typeKey*/, const Engine::Value& /*service*/) {}
    bool IsTheRoot() const;  // false for a second root, which removes itself when it wakes

private:
    struct PromiseCaster {
        virtual ~PromiseCaster() = default;
        virtual bool Dispatch(const Engine::Value& service) = 0;
    };
    template <class T> struct PromiseCasterOf final : PromiseCaster {
        Engine::Promise<Engine::Ref<T>> TargetPromise;
        bool Dispatch(const Engine::Value& service) override {
            const T* fitting = service.As<T>();
            if (fitting) TargetPromise.Resolve(const_cast<T*>(fitting));
            return fitting != nullptr;
        }
    };
    class EOFCallbacks;
    struct Statics;

    static AGame* Root();  // none before one is made and while quitting
    static bool IsQuitting();
    static Statics& Shared();
    static bool IsSame(const Engine::Value& a, const Engine::Value& b);
    [[noreturn]] static void ThrowNoService(const std::string& typeName);
    [[noreturn]] static void ThrowMissingService(const std::string& typeName);

    template <class T> PromiseCasterOf<T>* CasterOf() {
        const auto found = _promises.find(Engine::TypeKey<T>());
        return found == _promises.end() ? nullptr : static_cast<PromiseCasterOf<T>*>(found->second.get());
    }
    const Engine::Value* Find(const void* typeKey) const;
    void Register(const void* typeKey, const Engine::Value& service);
    Engine::Value Unregister(const void* typeKey);
    void Hook(const Engine::Value& service);
    void Unhook(const Engine::Value& service);
    void OnEndOfFrameCallbackChange(IOnEndOfFrameHandler& handler, bool enabled);
    Engine::Routine EndOfFrameRoutine();

    Engine::Ref<Versions::GameVersion> _GameVersion;
    HookList<IApplicationPauseHandler> _onPauseHandlers;
    HookList<IApplicationQuitHandler> _onQuitHandlers;
    HookList<IUpdateHandler> _onUpdateHandlers;
    HookList<IOnEndOfFrameHandler> _onEndOfFrameActiveHandlers;
    std::unordered_map<IOnEndOfFrameHandler*, std::pair<Engine::Value, int>> _endOfFrameHandlers;  // with how often they are registered
    Engine::RoutineHandle _endOfFrameRoutine;
    std::unordered_map<const void*, Engine::Value> _services;
    std::unordered_map<const void*, std::unique_ptr<PromiseCaster>> _promises;
    mutable std::string _logHeader;
};

class DefaultGame : public AGame {  // for applications that need nothing more
public:
    static void Describe(Engine::TypeBuilder<DefaultGame>& type);
    bool UseKeepAcrossScenes() const override { return true; }
    bool IsFirstOpenInCurrentVersion() const override { return false; }
};

template <class T> struct WaitForService final : Engine::WaitObject {
    bool KeepWaiting() override { return !AGame::IsServiceRegistered<T>(); }
};

}  // namespace Orvik::Core
