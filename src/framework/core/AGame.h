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

// The root object of the running game. AGame is the registry of services by type, calls the hooks of registered services
// (framework/core/Hooks.h), and runs queued actions at the end of the frame or on the main thread.
//
//     AGame::RegisterService<IWallet>(this);
//     if (auto* wallet = AGame::Service<IWallet>()) wallet->Add(5);
//     AGame::WhenService<IWallet>().Then({this, &Shop::OnWallet});
//
// After the destruction of the root object, no service is found, and registrations and queued actions are ignored.
class AGame : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AGame>& type);

    static AGame* Instance();
    static bool HasInstance();

    template <class T> static void RegisterService(const Engine::Value& service) {
        if (IsQuitting()) return;
        if (service.IsNull()) ThrowNullService(Engine::DottedName(Engine::RawTypeName<T>()));
        if (AGame* game = RunningInstance()) game->RegisterGameService<T>(service);
    }
    template <class T> static Engine::Value UnregisterService() {
        AGame* game = RunningInstance();
        return game ? game->UnregisterGameService<T>() : Engine::Value();
    }
    template <class T> static bool UnregisterService(const Engine::Value& service) {
        AGame* game = RunningInstance();
        return game && game->UnregisterGameService<T>(service);
    }
    template <class T> static T* Service() {
        const AGame* game = RunningInstance();
        return game ? game->GetService<T>() : nullptr;
    }
    template <class T> static T& RequiredService() {  // throws NullReferenceError if Service() returns null
        if (T* service = Service<T>()) return *service;
        ThrowMissingService(Engine::DottedName(Engine::RawTypeName<T>()));
    }
    template <class T> static bool TryGetService(T*& service) {
        service = Service<T>();
        return service != nullptr;
    }
    template <class T> static bool IsServiceRegistered() {
        const AGame* game = RunningInstance();
        return game && game->IsGameServiceRegistered<T>();
    }
    template <class T> static bool IsServiceRegisteredWith(const Engine::Value& service) {
        const AGame* game = RunningInstance();
        return game && game->IsGameServiceRegisteredWith<T>(service);
    }
    template <class T> static Engine::Promise<Engine::Ref<T>> WhenService() {
        AGame* game = RunningInstance();
        return game ? game->WhenGameService<T>() : Engine::Promise<Engine::Ref<T>>();
    }
    template <class T> static void AddOnServiceCallback(Engine::Callback<void(Engine::Ref<T>)> callback) {
        if (RunningInstance()) WhenService<T>().Then(std::move(callback));
    }
    template <class T> static void RemoveOnServiceCallback(const Engine::Callback<void(Engine::Ref<T>)>& callback) {
        AGame* game = RunningInstance();
        if (!game || game->GetService<T>()) return;
        if (PromiseCasterOf<T>* pending = game->FindPendingPromise<T>()) pending->TargetPromise.Remove(callback);
    }

    // Queues the action, which the main thread runs in the next OnFrame() of the root object. Does nothing if the application is quitting.
    // May be called from any thread.
    static void CallOnMainThread(Engine::Callback<void()> action);
    // Queues the action for the end of the frame. An action that is already queued is not added again. While the queued actions run, a new
    // action is called immediately.
    static void AddEOFCallback(Engine::Callback<void()> action);
    static bool RemoveEOFCallback(const Engine::Callback<void()>& action);
    static bool ContainsEOFCallback(const Engine::Callback<void()>& action);

    // Returns where to place an element of the canvas, so that the element appears on the screen at the point where `worldCamera` shows
    // `worldPosition`. The result is a world position, or a position in pixels if the canvas has no camera.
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
    template <class T> bool IsGameServiceRegistered() const { return FindService(Engine::TypeKey<T>()) != nullptr; }
    template <class T> bool IsGameServiceRegisteredWith(const Engine::Value& service) const {
        const Engine::Value* entry = FindService(Engine::TypeKey<T>());
        return entry && IsSameObject(*entry, service);
    }
    template <class T> T* GetService() const {  // null if no service is registered for T, or if the registered object is not a T
        const Engine::Value* entry = FindService(Engine::TypeKey<T>());
        return entry ? const_cast<T*>(entry->As<T>()) : nullptr;
    }
    template <class T> bool TryGetGameService(T*& service) const {
        service = GetService<T>();
        return service != nullptr;
    }
    template <class T> Engine::Promise<Engine::Ref<T>> WhenGameService() {
        if (T* service = GetService<T>()) {
            const Engine::Promise<Engine::Ref<T>> resolved;
            resolved.Resolve(service);
            return resolved;
        }
        std::unique_ptr<PromiseCaster>& pending = _promises[Engine::TypeKey<T>()];
        if (!pending) pending = std::make_unique<PromiseCasterOf<T>>();
        return static_cast<PromiseCasterOf<T>&>(*pending).TargetPromise;
    }

    const std::string& LogHeader() const;  // the beginning of a log line, such as "[KelmarGame] "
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
    bool IsMainInstance() const;  // false for a second AGame, which destroys itself when it wakes

private:
    struct PromiseCaster {  // holds the promise for a service until the service is registered
        virtual ~PromiseCaster() = default;
        virtual bool Dispatch(const Engine::Value& service) = 0;
    };
    template <class T> struct PromiseCasterOf final : PromiseCaster {
        Engine::Promise<Engine::Ref<T>> TargetPromise;
        bool Dispatch(const Engine::Value& service) override {
            const T* typedService = service.As<T>();
            if (typedService) TargetPromise.Resolve(const_cast<T*>(typedService));
            return typedService != nullptr;
        }
    };
    class EOFCallbacks;
    struct Statics;

    static AGame* RunningInstance();  // null before the root object exists and after its destruction
    static bool IsQuitting();
    static Statics& StaticState();
    static bool IsSameObject(const Engine::Value& a, const Engine::Value& b);
    [[noreturn]] static void ThrowNullService(const std::string& typeName);
    [[noreturn]] static void ThrowMissingService(const std::string& typeName);

    struct EndOfFrameRegistration {
        Engine::Value Service;
        int Count = 0;  // number of registrations of this service
    };

    template <class T> PromiseCasterOf<T>* FindPendingPromise() {
        const auto found = _promises.find(Engine::TypeKey<T>());
        return found == _promises.end() ? nullptr : static_cast<PromiseCasterOf<T>*>(found->second.get());
    }
    const Engine::Value* FindService(const void* typeKey) const;
    void Register(const void* typeKey, const Engine::Value& service);
    Engine::Value Unregister(const void* typeKey);
    void RegisterHooks(const Engine::Value& service);
    void UnregisterHooks(const Engine::Value& service);
    void RegisterEndOfFrameHandler(IOnEndOfFrameHandler& handler, const Engine::Value& service);
    void UnregisterEndOfFrameHandler(IOnEndOfFrameHandler& handler);
    void OnEndOfFrameCallbackChange(IOnEndOfFrameHandler& handler, bool enabled);
    Engine::Routine EndOfFrameRoutine();

    Engine::Ref<Versions::GameVersion> _GameVersion;
    HookList<IApplicationPauseHandler> _onPauseHandlers;
    HookList<IApplicationQuitHandler> _onQuitHandlers;
    HookList<IUpdateHandler> _onUpdateHandlers;
    HookList<IOnEndOfFrameHandler> _onEndOfFrameActiveHandlers;
    std::unordered_map<IOnEndOfFrameHandler*, EndOfFrameRegistration> _endOfFrameRegistrations;
    Engine::RoutineHandle _endOfFrameRoutine;
    std::unordered_map<const void*, Engine::Value> _services;
    std::unordered_map<const void*, std::unique_ptr<PromiseCaster>> _promises;
    mutable std::string _logHeader;
};

class DefaultGame : public AGame {  // a minimal root object, used by tests
public:
    static void Describe(Engine::TypeBuilder<DefaultGame>& type);
    bool UseKeepAcrossScenes() const override { return true; }
    bool IsFirstOpenInCurrentVersion() const override { return false; }
};

template <class T> struct WaitForService final : Engine::WaitObject {
    bool KeepWaiting() override { return !AGame::IsServiceRegistered<T>(); }
};

}  // namespace Orvik::Core
