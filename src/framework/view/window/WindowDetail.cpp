#include "framework/view/window/WindowDetail.h"

#include "engine/content/Content.h"
#include "engine/content/ContentUse.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/scene/Instantiate.h"
#include "framework/view/window/WindowController.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;

namespace Orvik::View::Window {
namespace {
int& LastUniqueID() {
    static constinit ProcessState<int> last;
    return *last;
}
}  // namespace

Signal<WindowDetail&, bool>& WindowDetail::WindowCloseRequest() {
    static constinit ProcessState<Signal<WindowDetail&, bool>> signal;
    return *signal;
}

// ---- Loading

static SceneObject* LoadTemplate(const WindowDefinition& definition) {
    Object* loaded = Content::LoadObject(definition.ResourcePath);
    auto* source = Cast<SceneObject>(loaded);
    if (loaded && !source) throw InvalidCastError("'" + definition.ResourcePath + "' is no window's template");
    if (!source) Log::Error("The window '" + definition.ID + "' has no template '" + definition.ResourcePath + "'.");
    if (source) source->SetActive(false);  // so that its copies do not wake before they are set up
    return source;
}

bool WindowDetail::LoadWindow(Ref<Window::WindowDefinition> definition, Transform& parent) {
    SceneObject* source = LoadTemplate(*definition);
    return source && InstantiateLoadedWindow(definition, parent, *source);
}

Routine WindowDetail::LoadWindowAsync(Ref<Window::WindowDefinition> definition, Ref<Transform> parent) {
    const Operation loading = Content::LoadAsync(definition->ResourcePath);
    while (loading && !loading.IsDone()) co_await NextFrame();
    SceneObject* source = LoadTemplate(*definition);
    if (!source) co_return;
    co_await NextFrame();
    if (parent) InstantiateLoadedWindow(definition, *parent, *source);
}

bool WindowDetail::InstantiateLoadedWindow(Ref<Window::WindowDefinition> definition, Transform& parent, SceneObject& source) {
    SceneObject* root = Instantiate(Ref(&source), &parent);
    Content::AllowUnloading(definition->ResourcePath);
    auto* controller = root->Get<BaseWindowController>();
    if (!controller) {
        Log::Error("The window's template '" + definition->ResourcePath + "' has no window controller.", root);
        Destroy(root);
        return false;
    }
    _rootSceneObject = root;
    _uniqueID = ++LastUniqueID();
    _windowDefinition = definition;
    SetController(controller);
    controller->SetUniqueWindowID(_uniqueID);
    if (definition->PoolingBehaviour == WindowHidingBehaviour::Hide) root->SetActive(true);
    return true;
}

void WindowDetail::SetController(BaseWindowController* controller) {
    if (_windowController.Get() == controller) return;
    if (_windowController) _windowController->OnCloseRequestSignal().RemoveListener({this, &WindowDetail::OnCloseRequest});
    _windowController = controller;
    if (controller) controller->OnCloseRequestSignal().AddListener({this, &WindowDetail::OnCloseRequest});
}

// ---- State

void WindowDetail::SetState(WindowState state) {
    if (_state == state) return;
    _state = state;
    WindowManager::TryOrLogError([&] {
        if (_windowController) _windowController->SetState(state);
        _onStateChange(*this);
    });
    if (_state != state) return;  // a callback has changed the state again
    if (state == WindowState::Closed || state == WindowState::Pooled) {
        _onStateChange.Clear();
        _onOpened.Clear();  // callbacks remain if the window was closed before it had opened
    }
    if (state == WindowState::Opened) _onOpened.TryCallAndClear(*this);
    if (state == WindowState::Closing)
        _onClosing.TryCallAndClear(*this, _returnData ? *_returnData : WindowReturnData{_windowDefinition, _uniqueID, {}});
}

void WindowDetail::SetHasFocus(bool hasFocus) {
    _hasFocus = hasFocus;
    if (_windowController) WindowManager::TryOrLogError([&] { _windowController->SetHasFocus(hasFocus); });
}

void WindowDetail::AddOnOpened(Callback<void(WindowDetail&)> callback) {
    if (_state == WindowState::Opened)
        callback(*this);
    else
        _onOpened.Add(std::move(callback));
}
void WindowDetail::AddOnClosing(Callback<void(WindowDetail&, const WindowReturnData&)> callback) { _onClosing.Add(std::move(callback)); }
void WindowDetail::AddOnClosed(ClosedCallback callback) { _onClosed->Add(std::move(callback)); }

// ---- The result

void WindowDetail::OnCloseRequest(bool immediately, const Value& result, ClosedCallback onClosed) {
    const bool isOpen = _state == WindowState::Opening || _state == WindowState::Opened || _state == WindowState::Closing;
    if (!isOpen) return;
    if (onClosed) AddOnClosed(std::move(onClosed));  // called when the window closes, even if this request is refused

    const bool canStartClosing = _state == WindowState::Opened || (immediately && _state == WindowState::Opening);
    if (canStartClosing) SetWindowResult(result);
    if (canStartClosing || immediately) WindowCloseRequest().Dispatch(*this, immediately);
}

void WindowDetail::SetWindowResult(Value result) {
    _returnData = std::make_unique<WindowReturnData>(WindowReturnData{_windowDefinition, _uniqueID, std::move(result)});
}

WindowDetail::ClosedNotification WindowDetail::ExtractClosedNotification() {
    ClosedNotification notification{_returnData ? *_returnData : WindowReturnData{_windowDefinition, _uniqueID, {}}, std::move(_onClosed)};
    _returnData = nullptr;
    _onClosed = std::make_shared<CallbackList<const WindowReturnData&>>();
    return notification;
}
void WindowDetail::ClosedNotification::Dispatch() const { OnClosed->TryCallAndClear(Data); }

// ---- Showing and hiding

static void ThrowUnknownBehaviour(const WindowDefinition& definition) {
    throw ArgumentRangeError("PoolingBehaviour", static_cast<int>(definition.PoolingBehaviour));
}

void WindowDetail::OpenBehavior() {
    if (!_windowController) return;
    WindowManager::TryOrLogError([this] {
        switch (_windowDefinition->PoolingBehaviour) {
            case WindowHidingBehaviour::Hide:
                return _windowController->ShowWindowInternal();
            case WindowHidingBehaviour::Deactivate:
                return _windowController->ActivateWindowInternal();
        }
        ThrowUnknownBehaviour(*_windowDefinition);
    });
}

void WindowDetail::ClosedBehavior(bool onPreload) {
    if (!_windowController) return;
    switch (_windowDefinition->PoolingBehaviour) {
        case WindowHidingBehaviour::Hide:
            _windowController->HideWindowInternal();
            break;
        case WindowHidingBehaviour::Deactivate:
            _windowController->DeactivateWindowInternal();
            break;
        default:
            ThrowUnknownBehaviour(*_windowDefinition);
    }
    _windowController->OnWindowClosed(onPreload);
}

void WindowDetail::Clear() {
    _rootSceneObject = nullptr;
    SetController(nullptr);
    _state = WindowState::Undefined;
}

void WindowDetail::Recycle() {
    Clear();
    _onOpened.Clear();
    _onClosing.Clear();
    _onClosed = std::make_shared<CallbackList<const WindowReturnData&>>();
    _onStateChange.Clear();
    _returnData = nullptr;
    _hasFocus = false;
    _uniqueID = 0;
    _windowDefinition = nullptr;
}

}  // namespace Orvik::View::Window
