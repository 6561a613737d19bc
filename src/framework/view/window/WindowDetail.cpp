#include "framework/view/window/WindowDetail.h"

#include "engine/content/Content.h"
#include "engine/content/ContentUse.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/scene/Instantiate.h"
#include "framework/view/window/WindowController.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;

namespace Orvik::View::Window {
namespace {
int& LastUniqueID() {
    static constinit Resettable<int> lastID;
    return *lastID;
}
}  // namespace

Signal<WindowDetail&, bool>& WindowDetail::WindowCloseRequest() {
    static constinit Resettable<Signal<WindowDetail&, bool>> signal;
    return *signal;
}

// ---- Loading

static SceneObject* LoadTemplate(const WindowDefinition& definition) {
    Object* loadedObject = Content::LoadObject(definition.ResourcePath);
    if (!loadedObject) {
        Log::Error("The template '" + definition.ResourcePath + "' of the window '" + definition.ID + "' does not exist.");
        return nullptr;
    }

    auto* windowTemplate = Cast<SceneObject>(loadedObject);
    if (!windowTemplate) throw InvalidCastError("'" + definition.ResourcePath + "' is not the template of a window");

    // Copies of an inactive template do not wake before they are set up.
    windowTemplate->SetActive(false);
    return windowTemplate;
}

bool WindowDetail::LoadWindow(Ref<Window::WindowDefinition> definition, Transform& parent) {
    SceneObject* windowTemplate = LoadTemplate(*definition);
    return windowTemplate && InstantiateLoadedWindow(definition, parent, *windowTemplate);
}

Routine WindowDetail::LoadWindowAsync(Ref<Window::WindowDefinition> definition, Ref<Transform> parent) {
    const Operation loading = Content::LoadAsync(definition->ResourcePath);
    while (loading && !loading.IsDone()) co_await NextFrame();
    SceneObject* windowTemplate = LoadTemplate(*definition);
    if (!windowTemplate) co_return;
    co_await NextFrame();
    if (parent) InstantiateLoadedWindow(definition, *parent, *windowTemplate);
}

bool WindowDetail::InstantiateLoadedWindow(Ref<Window::WindowDefinition> definition, Transform& parent, SceneObject& windowTemplate) {
    SceneObject* root = Instantiate(Ref(&windowTemplate), &parent);
    Content::AllowUnloading(definition->ResourcePath);  // the copy does not need the template

    auto* controller = root->Get<BaseWindowController>();
    if (!controller) {
        Log::Error("The window's template '" + definition->ResourcePath + "' has no window controller.", root);
        Destroy(root);
        return false;
    }

    InitializeInstance(definition, *root, *controller);
    return true;
}

void WindowDetail::InitializeInstance(Ref<Window::WindowDefinition> definition, SceneObject& root, BaseWindowController& controller) {
    _rootSceneObject = &root;
    _uniqueID = ++LastUniqueID();
    _windowDefinition = definition;
    SetController(&controller);
    controller.SetUniqueWindowID(_uniqueID);

    // Some windows are always active, even while they are closed. All others are activated when they open.
    const bool isAlwaysActive = definition->PoolingBehaviour == WindowHidingBehaviour::Hide;
    if (isAlwaysActive) root.SetActive(true);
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

    // If a callback has changed the state again, the nested call of this function has already done the rest.
    const bool hasChangedAgain = _state != state;
    if (hasChangedAgain) return;
    CallOrClearCallbacks(state);
}
void WindowDetail::CallOrClearCallbacks(WindowState newState) {
    switch (newState) {
        case WindowState::Opened:
            _onOpened.TryCallAndClear(*this);
            break;
        case WindowState::Closing:
            _onClosing.TryCallAndClear(*this, GetReturnData());
            break;
        case WindowState::Closed:
        case WindowState::Pooled:
            // The remaining callbacks must not be called when the window is opened again.
            _onStateChange.Clear();
            _onOpened.Clear();  // not empty if the window was closed before it had opened completely
            break;
        default:
            break;
    }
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
    if (onClosed) AddOnClosed(std::move(onClosed));  // called when the window closes, even if this request does not close it

    const bool canStartClosing = _state == WindowState::Opened || (immediately && _state == WindowState::Opening);
    if (canStartClosing) SetWindowResult(result);
    if (canStartClosing || immediately) WindowCloseRequest().Dispatch(*this, immediately);
}

void WindowDetail::SetWindowResult(Value result) {
    _returnData = std::make_unique<WindowReturnData>(WindowReturnData{_windowDefinition, _uniqueID, std::move(result)});
}

WindowReturnData WindowDetail::GetReturnData() const {
    return _returnData ? *_returnData : WindowReturnData{_windowDefinition, _uniqueID, {}};
}

WindowDetail::ClosedNotification WindowDetail::ExtractClosedNotification() {
    ClosedNotification notification{GetReturnData(), std::move(_onClosed)};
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

    // A closed window is either invisible or inactive. Show or activate the window again.
    WindowManager::TryOrLogError([this] {
        const WindowHidingBehaviour hidingBehaviour = _windowDefinition->PoolingBehaviour;
        switch (hidingBehaviour) {
            case WindowHidingBehaviour::Hide:
                _windowController->ShowWindowInternal();
                break;
            case WindowHidingBehaviour::Deactivate:
                _windowController->ActivateWindowInternal();
                break;
            default:
                ThrowUnknownBehaviour(*_windowDefinition);
        }
    });
}

void WindowDetail::ClosedBehavior(bool isPreload) {
    if (!_windowController) return;

    const WindowHidingBehaviour hidingBehaviour = _windowDefinition->PoolingBehaviour;
    switch (hidingBehaviour) {
        case WindowHidingBehaviour::Hide:
            _windowController->HideWindowInternal();
            break;
        case WindowHidingBehaviour::Deactivate:
            _windowController->DeactivateWindowInternal();
            break;
        default:
            ThrowUnknownBehaviour(*_windowDefinition);
    }

    _windowController->OnWindowClosed(isPreload);  // this hook is also called when the window has been preloaded
}

void WindowDetail::Clear() {
    _rootSceneObject = nullptr;
    SetController(nullptr);
    _state = WindowState::Undefined;
}

void WindowDetail::Recycle() {
    Clear();  // resets the scene object, the controller and the state
    _onOpened.Clear();
    _onClosing.Clear();
    _onClosed->Clear();
    _onStateChange.Clear();
    _returnData = nullptr;
    _hasFocus = false;
    _uniqueID = 0;
    _windowDefinition = nullptr;
}

}  // namespace Orvik::View::Window
