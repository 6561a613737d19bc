#include "framework/core/AGame.h"

#include <algorithm>
#include <mutex>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/TryOrLog.h"
#include "engine/platform/Application.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "framework/core/RichText.h"
#include "framework/core/TextExtensions.h"
#include "framework/core/Version.h"

using namespace Engine;
using Orvik::Core::Debugging::HtmlBuilder::HT;

namespace Orvik::Core {

// Runs the actions of AddEOFCallback() at the end of the frame.
class AGame::EOFCallbacks : public AEndOfFrameHandler, public virtual AnyObject {
public:
    void Add(Callback<void()> action) {
        if (!action) return;
        if (_invokingCallbacks) {  // the frame is ending already, so call the action immediately
            TryOrLog(action);
            return;
        }
        if (Contains(action)) return;
        _eofActions.push_back(std::move(action));
        SetEndOfFrameCallbackEnabled(true);
    }
    bool Remove(const Callback<void()>& action) {
        if (_invokingCallbacks) return false;
        const auto found = std::find(_eofActions.begin(), _eofActions.end(), action);
        if (found == _eofActions.end()) return false;
        _eofActions.erase(found);
        if (_eofActions.empty()) SetEndOfFrameCallbackEnabled(false);
        return true;
    }
    bool Contains(const Callback<void()>& action) const {
        return std::find(_eofActions.begin(), _eofActions.end(), action) != _eofActions.end();
    }
    void OnEndOfFrame() override {
        _invokingCallbacks = true;
        for (const Callback<void()>& action : _eofActions) TryOrLog(action);
        _eofActions.clear();
        SetEndOfFrameCallbackEnabled(false);
        _invokingCallbacks = false;
    }

private:
    std::vector<Callback<void()>> _eofActions;
    bool _invokingCallbacks = false;
};

struct AGame::Statics {
    Ref<AGame> Instance;
    std::atomic<bool> ApplicationIsQuitting = false;
    std::shared_ptr<EOFCallbacks> EofCallbacks;
    std::mutex QueueLock;                         // protects QueuedActions
    std::vector<Callback<void()>> QueuedActions;  // the queue of CallOnMainThread()

    std::vector<Callback<void()>> TakeQueuedActions() {  // empties the queue
        const std::lock_guard lock(QueueLock);
        return std::exchange(QueuedActions, {});
    }
};
AGame::Statics& AGame::StaticState() {
    static constinit Resettable<Statics> statics;
    return *statics;
}

void AGame::Describe(TypeBuilder<AGame>& type) { type.Base<Component>().Field<&AGame::_GameVersion>("_GameVersion"); }
void DefaultGame::Describe(TypeBuilder<DefaultGame>& type) { type.Base<AGame>(); }

// ---- Lifetime

AGame::AGame() {
    Statics& statics = StaticState();
    if (!IsTemplate() && !statics.Instance) statics.Instance = this;
}

bool AGame::IsMainInstance() const { return StaticState().Instance.Get() == this; }
bool AGame::IsQuitting() { return StaticState().ApplicationIsQuitting; }
AGame* AGame::RunningInstance() { return IsQuitting() ? nullptr : StaticState().Instance.Get(); }
AGame* AGame::Instance() { return StaticState().Instance.Get(); }
bool AGame::HasInstance() { return Application::IsPlaying() && RunningInstance() != nullptr; }

void AGame::OnWake() {
    if (!IsMainInstance()) {
        Log::Warning("The game already has a root object; this second one is destroyed", this);
        Destroy(&GetSceneObject());
        return;
    }

    if (UseKeepAcrossScenes()) Scenes::KeepAcrossScenes(GetSceneObject());
    Application::SignalPaused().AddListener({this, &AGame::OnApplicationPause});
    Application::SignalQuitting().AddListener({this, &AGame::OnApplicationQuit});
    Initialize();
}

void AGame::OnDestroy() {
    if (!IsMainInstance()) return;
    StaticState().ApplicationIsQuitting = true;
    StaticState().Instance = nullptr;
    _services.clear();
}

const std::string& AGame::LogHeader() const {
    if (_logHeader.empty()) _logHeader = "[" + std::string(GetType().ShortName()) + "] ";
    return _logHeader;
}

// ---- Registry of services

void AGame::ThrowNullService(const std::string& typeName) {
    const std::string name = HT::Bold(Utils::TypeExtensions::GetFriendlyName(typeName));
    throw ArgumentNullError("service", "[AGame] RegisterService<" + name + "> - Service is null");
}
void AGame::ThrowMissingService(const std::string& typeName) {
    throw NullReferenceError("the required service " + Utils::TypeExtensions::GetFriendlyName(typeName) + " is not registered");
}

bool AGame::IsSameObject(const Value& a, const Value& b) {
    if (const Object* object = a.As<Object>()) return object == b.As<Object>();
    const AnyObject* object = a.As<AnyObject>();
    return object && object == b.As<AnyObject>();
}

const Value* AGame::FindService(const void* typeKey) const {
    const auto found = _services.find(typeKey);
    if (found == _services.end() || found->second.IsNull()) return nullptr;
    return &found->second;
}

void AGame::Register(const void* typeKey, const Value& service) {
    // The new service replaces the previous service of this type.
    const auto previous = _services.find(typeKey);
    if (previous != _services.end()) UnregisterHooks(previous->second);
    _services[typeKey] = service;
    RegisterHooks(service);

    // Resolve the promise that WhenService() has returned for this service. It is removed first, because its callbacks may change
    // _promises.
    if (const auto pending = _promises.extract(typeKey)) pending.mapped()->Dispatch(service);

    OnServiceRegistered(typeKey, service);
}

Value AGame::Unregister(const void* typeKey) {
    const auto found = _services.find(typeKey);
    const Value service = found->second;
    _services.erase(found);
    UnregisterHooks(service);
    OnServiceUnregistered(typeKey, service);
    return service;
}

// Returns null if the service does not implement the interface.
template <class Interface> static Interface* As(const Value& service) { return const_cast<Interface*>(service.As<Interface>()); }

void AGame::RegisterHooks(const Value& service) {
    if (auto* handler = As<IApplicationPauseHandler>(service)) _onPauseHandlers.Add(handler, service);
    if (auto* handler = As<IUpdateHandler>(service)) _onUpdateHandlers.Add(handler, service);
    if (auto* handler = As<IOnEndOfFrameHandler>(service)) RegisterEndOfFrameHandler(*handler, service);
    if (auto* handler = As<IApplicationQuitHandler>(service)) _onQuitHandlers.Add(handler, service);
}

void AGame::UnregisterHooks(const Value& service) {
    if (service.IsNull()) return;
    if (auto* handler = As<IApplicationPauseHandler>(service)) _onPauseHandlers.Remove(handler);
    if (auto* handler = As<IUpdateHandler>(service)) _onUpdateHandlers.Remove(handler);
    if (auto* handler = As<IApplicationQuitHandler>(service)) _onQuitHandlers.Remove(handler);
    if (auto* handler = As<IOnEndOfFrameHandler>(service)) UnregisterEndOfFrameHandler(*handler);
}

void AGame::RegisterEndOfFrameHandler(IOnEndOfFrameHandler& handler, const Value& service) {
    EndOfFrameRegistration& registration = _endOfFrameRegistrations[&handler];

    // An entry is outdated if its service was destroyed and the new service has the same address.
    const bool isNewOrOutdated = registration.Service.IsNull();
    if (isNewOrOutdated) registration.Count = 0;

    // A service can be registered for several types, but only its first registration adds a listener.
    registration.Service = service;
    ++registration.Count;
    if (registration.Count > 1) return;

    // The service is called at the end of each frame while its callback is enabled. The service can change this at any time.
    handler.AddOnEndOfFrameCallbackChange({this, &AGame::OnEndOfFrameCallbackChange});
    if (handler.EndOfFrameCallbackEnabled()) OnEndOfFrameCallbackChange(handler, /*enabled=*/true);
}
void AGame::UnregisterEndOfFrameHandler(IOnEndOfFrameHandler& handler) {
    const auto found = _endOfFrameRegistrations.find(&handler);
    if (found == _endOfFrameRegistrations.end()) return;
    --found->second.Count;
    if (found->second.Count > 0) return;

    _endOfFrameRegistrations.erase(found);
    _onEndOfFrameActiveHandlers.Remove(&handler);
    handler.RemoveOnEndOfFrameCallbackChange({this, &AGame::OnEndOfFrameCallbackChange});
}

// ---- Hooks and queued actions

void AGame::OnFrame() {
    _onUpdateHandlers.CallEach([](IUpdateHandler& handler) { handler.OnUpdate(); });

    // These actions may queue further actions, which run in the next frame.
    const std::vector<Callback<void()>> actions = StaticState().TakeQueuedActions();
    for (const Callback<void()>& action : actions) TryOrLog(action);
}

void AGame::OnApplicationPause(bool isPaused) {
    _onPauseHandlers.CallEach([&](IApplicationPauseHandler& handler) { handler.OnApplicationPause(isPaused); });
}
void AGame::OnApplicationQuit() {
    _onQuitHandlers.CallEach([](IApplicationQuitHandler& handler) { handler.OnApplicationQuit(); });
}

void AGame::OnEndOfFrameCallbackChange(IOnEndOfFrameHandler& handler, bool enabled) {
    const auto found = _endOfFrameRegistrations.find(&handler);
    if (found == _endOfFrameRegistrations.end()) return;
    if (!enabled) {
        _onEndOfFrameActiveHandlers.Remove(&handler);
        return;
    }
    if (!_onEndOfFrameActiveHandlers.Contains(&handler)) _onEndOfFrameActiveHandlers.Add(&handler, found->second.Service);
    if (!_endOfFrameRoutine.IsRunning()) _endOfFrameRoutine = StartRoutine(EndOfFrameRoutine());
}

Routine AGame::EndOfFrameRoutine() {
    constexpr bool includeAdded = true;
    do {
        co_await EndOfFrame();
        _onEndOfFrameActiveHandlers.CallEach([](IOnEndOfFrameHandler& handler) { handler.OnEndOfFrame(); }, includeAdded);
    } while (!_onEndOfFrameActiveHandlers.IsEmpty());
}

void AGame::CallOnMainThread(Callback<void()> action) {
    Statics& statics = StaticState();
    if (statics.ApplicationIsQuitting || !action) return;
    const std::lock_guard lock(statics.QueueLock);
    statics.QueuedActions.push_back(std::move(action));
}

void AGame::AddEOFCallback(Callback<void()> action) {
    if (IsQuitting()) return;
    std::shared_ptr<EOFCallbacks>& callbacks = StaticState().EofCallbacks;
    if (!callbacks) callbacks = std::make_shared<EOFCallbacks>();
    AGame* game = RunningInstance();
    if (game && !game->_endOfFrameRegistrations.contains(callbacks.get())) game->RegisterHooks(Value(callbacks));
    callbacks->Add(std::move(action));
}
bool AGame::RemoveEOFCallback(const Callback<void()>& action) {
    const auto& callbacks = StaticState().EofCallbacks;
    return !IsQuitting() && callbacks && callbacks->Remove(action);
}
bool AGame::ContainsEOFCallback(const Callback<void()>& action) {
    const auto& callbacks = StaticState().EofCallbacks;
    return !IsQuitting() && callbacks && callbacks->Contains(action);
}

Vec3 AGame::TransformPositionToUISpace(Vec3 worldPosition, const Camera& worldCamera, const Canvas& canvas) {
    Vec3 screenPosition = worldCamera.WorldToScreen(worldPosition);
    screenPosition.z = canvas.GetTransform().LocalPosition().z;
    const Ref<Camera> canvasCamera = canvas.WorldCamera();
    return canvasCamera ? canvasCamera->ScreenToWorld(screenPosition) : screenPosition;
}

}  // namespace Orvik::Core
