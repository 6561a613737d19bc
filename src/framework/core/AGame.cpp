#include "framework/core/AGame.h"

#include <algorithm>
#include <mutex>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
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

// Runs the actions of AddEOFCallback(). Enabled as an end-of-frame handler only while actions are queued.
class AGame::EOFCallbacks : public AEndOfFrameHandler, public virtual AnyObject {
public:
    void Add(Callback<void()> action) {
        if (!action) return;
        if (_invokingCallbacks) {
            TryOrLog(action);
            return;
        }
        if (Contains(action)) return;
        _eofActions.push_back(std::move(action));
        SetEndOfFrameCallbackEnabled(true);
    }
    bool Remove(const Callback<void()>& action) {
        if (_invokingCallbacks || !Contains(action)) return false;
        _eofActions.erase(std::find(_eofActions.begin(), _eofActions.end(), action));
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
    std::mutex QueueLock;  // for OneTimeUpdateCallbacks, which any thread may add to
    std::vector<Callback<void()>> OneTimeUpdateCallbacks;
};
AGame::Statics& AGame::StaticState() {
    static constinit ProcessState<Statics> statics;
    return *statics;
}

void AGame::Describe(TypeBuilder<AGame>& type) { type.Base<Component>().Field<&AGame::_GameVersion>("_GameVersion"); }
void DefaultGame::Describe(TypeBuilder<DefaultGame>& type) { type.Base<AGame>(); }

// ---- Lifetime

AGame::AGame() {
    Statics& shared = StaticState();
    if (!IsTemplate() && !shared.Instance) shared.Instance = this;
}

bool AGame::IsMainInstance() const { return StaticState().Instance.Get() == this; }
bool AGame::IsQuitting() { return StaticState().ApplicationIsQuitting; }
AGame* AGame::RunningInstance() { return IsQuitting() ? nullptr : StaticState().Instance.Get(); }
AGame* AGame::Instance() { return StaticState().Instance.Get(); }
bool AGame::HasInstance() { return Application::IsPlaying() && RunningInstance() != nullptr; }

void AGame::OnWake() {
    if (!IsMainInstance()) {
        Log::Warning("The game already has a root object; this second one is destroyed", this);
        return Destroy(&GetSceneObject());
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
    return found == _services.end() || found->second.IsNull() ? nullptr : &found->second;
}

void AGame::Register(const void* typeKey, const Value& service) {
    if (const auto previous = _services.find(typeKey); previous != _services.end()) UnregisterHooks(previous->second);
    _services[typeKey] = service;
    RegisterHooks(service);
    if (const auto waiting = _promises.find(typeKey); waiting != _promises.end()) {
        const std::unique_ptr<PromiseCaster> caster = std::move(waiting->second);
        _promises.erase(waiting);
        caster->Dispatch(service);
    }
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

template <class Handler> static Handler* As(const Value& service) { return const_cast<Handler*>(service.As<Handler>()); }

void AGame::RegisterHooks(const Value& service) {
    if (auto* handler = As<IApplicationPauseHandler>(service)) _onPauseHandlers.Add(handler, service);
    if (auto* handler = As<IUpdateHandler>(service)) _onUpdateHandlers.Add(handler, service);
    if (auto* handler = As<IOnEndOfFrameHandler>(service)) {
        auto& [owner, count] = _endOfFrameHandlers[handler];
        if (owner.IsNull()) count = 0;  // a destroyed handler had the same address
        owner = service;
        if (++count == 1) {
            handler->AddOnEndOfFrameCallbackChange({this, &AGame::OnEndOfFrameCallbackChange});
            if (handler->EndOfFrameCallbackEnabled()) OnEndOfFrameCallbackChange(*handler, true);
        }
    }
    if (auto* handler = As<IApplicationQuitHandler>(service)) _onQuitHandlers.Add(handler, service);
}

void AGame::UnregisterHooks(const Value& service) {
    if (service.IsNull()) return;
    if (auto* handler = As<IApplicationPauseHandler>(service)) _onPauseHandlers.Remove(handler);
    if (auto* handler = As<IUpdateHandler>(service)) _onUpdateHandlers.Remove(handler);
    if (auto* handler = As<IApplicationQuitHandler>(service)) _onQuitHandlers.Remove(handler);
    if (auto* handler = As<IOnEndOfFrameHandler>(service)) {
        const auto entry = _endOfFrameHandlers.find(handler);
        if (entry == _endOfFrameHandlers.end()) return;
        auto& [owner, count] = entry->second;
        if (--count > 0) return;
        _endOfFrameHandlers.erase(entry);
        _onEndOfFrameActiveHandlers.Remove(handler);
        handler->RemoveOnEndOfFrameCallbackChange({this, &AGame::OnEndOfFrameCallbackChange});
    }
}

// ---- Hooks and queued actions

void AGame::OnFrame() {
    _onUpdateHandlers.CallEach([](IUpdateHandler& handler) { handler.OnUpdate(); });
    Statics& shared = StaticState();
    std::vector<Callback<void()>> actions;  // taken out of the queue, so actions that they add run in the next frame
    {
        const std::lock_guard lock(shared.QueueLock);
        if (shared.OneTimeUpdateCallbacks.empty()) return;
        actions.swap(shared.OneTimeUpdateCallbacks);
    }
    for (const Callback<void()>& action : actions) TryOrLog(action);
}

void AGame::OnApplicationPause(bool isPaused) {
    _onPauseHandlers.CallEach([&](IApplicationPauseHandler& handler) { handler.OnApplicationPause(isPaused); });
}
void AGame::OnApplicationQuit() {
    _onQuitHandlers.CallEach([](IApplicationQuitHandler& handler) { handler.OnApplicationQuit(); });
}

void AGame::OnEndOfFrameCallbackChange(IOnEndOfFrameHandler& handler, bool enabled) {
    const auto entry = _endOfFrameHandlers.find(&handler);
    if (entry == _endOfFrameHandlers.end()) return;
    if (!enabled) return _onEndOfFrameActiveHandlers.Remove(&handler);
    const Value& owner = entry->second.first;
    if (!_onEndOfFrameActiveHandlers.Contains(&handler)) _onEndOfFrameActiveHandlers.Add(&handler, owner);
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
    Statics& shared = StaticState();
    if (shared.ApplicationIsQuitting || !action) return;
    const std::lock_guard lock(shared.QueueLock);
    shared.OneTimeUpdateCallbacks.push_back(std::move(action));
}

void AGame::AddEOFCallback(Callback<void()> action) {
    if (IsQuitting()) return;
    std::shared_ptr<EOFCallbacks>& callbacks = StaticState().EofCallbacks;
    if (!callbacks) callbacks = std::make_shared<EOFCallbacks>();
    if (AGame* game = RunningInstance(); game && !game->_endOfFrameHandlers.contains(callbacks.get()))
        game->RegisterHooks(Value(callbacks));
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
    Vec3 screen = worldCamera.WorldToScreen(worldPosition);
    screen.z = canvas.GetTransform().LocalPosition().z;
    const Ref<Camera> camera = canvas.WorldCamera();
    return camera ? camera->ScreenToWorld(screen) : screen;
}

}  // namespace Orvik::Core
