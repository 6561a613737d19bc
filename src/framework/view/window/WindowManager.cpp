#include "framework/view/window/WindowManager.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/platform/Preferences.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "framework/core/AGame.h"
#include "framework/core/SceneExtensions.h"

using namespace Engine;
using Orvik::Core::ExtensionMethods::SceneObjectExtensions;

namespace Orvik::View::Window {
namespace {

constexpr std::string_view PreloadPreferenceKey = "Orvik_Window_PreloadTurnedOn";
}  // namespace

void WindowManager::Describe(TypeBuilder<WindowManager>& type) {
    type.Base<ALoadableServiceManager<WindowManager>>()
        .Field<&WindowManager::_MainCamera>("_MainCamera")
        .Field<&WindowManager::_PreloadEnabled>("_PreloadEnabled")
        .Field<&WindowManager::_PreloadWindowsOnStart>("_PreloadWindowsOnStart")
        .Field<&WindowManager::_PreloadInRoutine>("_PreloadInRoutine")
        .Field<&WindowManager::_MoveCanvasesToRoot>("_MoveCanvasesToRoot")
        .Field<&WindowManager::_TopUI>("_TopUI")
        .Field<&WindowManager::_MainUI>("_MainUI")
        .Field<&WindowManager::_BottomUI>("_BottomUI")
        .Field<&WindowManager::_WindowPositionTranslator>("_WindowPositionTranslator")
        .Field<&WindowManager::_WindowDefinitions>("_WindowDefinitions")
        .Field<&WindowManager::_RethrowErrorInWindows>("_RethrowErrorInWindows")
        .Field<&WindowManager::_HideBottomUIWhenOccluded>("_HideBottomUIWhenOccluded")
        .Field<&WindowManager::_DisableBlurredBackgrounds>("_DisableBlurredBackgrounds")
        .Field<&WindowManager::_BlurredBackgroundIgnoreLayers>("_BlurredBackgroundIgnoreLayers");
}

bool WindowManager::PreloadUserTurnedOn() { return Preferences::Int(PreloadPreferenceKey, 1) == 1; }
void WindowManager::SetPreloadUserTurnedOn(bool on) {
    Preferences::SetInt(PreloadPreferenceKey, on);
    Preferences::Save();
}

// ---- Loading

Routine WindowManager::ServiceLoadingRoutine() {
    _topLayerParentView = &SceneObjectExtensions::GetOrAddComponent<BaseParentViewBehaviour>(_TopUI->GetSceneObject());
    _mainLayerViewEvents = &SceneObjectExtensions::GetOrAddComponent<EventBehaviour>(_MainUI->GetSceneObject());
    _topLayerParentView->AddChildBehaviour(*_mainLayerViewEvents);
    _rootLayerViewEvents = &SceneObjectExtensions::GetOrAddComponent<EventBehaviour>(GetSceneObject());
    _rootLayerViewEvents->AddChildBehaviour(*_topLayerParentView);
    _topLayerParentView->OnShowView(nullptr);
    for (const Ref<Transform>& layer : {_TopUI, _MainUI, _BottomUI}) {
        SceneObjectExtensions::GetOrAddComponent<Canvas>(layer->GetSceneObject());
        if (!_MoveCanvasesToRoot) continue;
        layer->SetParent(nullptr);
        layer->SetSiblingIndex(INT_MAX);
    }
    WindowDetail::WindowCloseRequest().AddListener({this, &WindowManager::OnWindowCloseRequest});
    if (!_PreloadWindowsOnStart) co_return;
    if (_PreloadInRoutine)
        co_await PreloadWindowsAsync({}, {this, [this](float progress) { ServiceLoadingProgress = progress; }});
    else
        PreloadWindows();
}

WindowManager::WindowPtr WindowManager::RegisterWindow(WindowPtr window) {
    _allWindows.push_back(window);
    return window;
}
WindowManager::WindowPtr WindowManager::LoadWindow(Ref<WindowDefinition> definition) {
    const auto window = std::make_shared<WindowDetail>();
    return window->LoadWindow(definition, *_MainUI) ? RegisterWindow(window) : nullptr;
}
void WindowManager::MoveToPool(WindowDetail& window) {
    window.SetState(WindowState::Pooled);
    window.ClosedBehavior(true);
}

WindowManager::WindowPtr WindowManager::PreloadWindow(Ref<WindowDefinition> definition) {
    const WindowPtr window = LoadWindow(definition);
    if (window) MoveToPool(*window);
    return window;
}
WindowManager::WindowPtr WindowManager::PreloadWindowOnce(Ref<WindowDefinition> definition) {
    const WindowPtr pooled = GetPreloadedWindow(definition);
    return pooled ? pooled : PreloadWindow(definition);
}

Routine WindowManager::LoadWindowAsync(Ref<WindowDefinition> definition, bool isPreload) {
    const auto window = std::make_shared<WindowDetail>();
    co_await window->LoadWindowAsync(definition, _MainUI);
    if (!window->WindowController()) co_return;
    RegisterWindow(window);
    if (isPreload) MoveToPool(*window);
}

void WindowManager::PreloadWindows() {
    if (!IsPoolingAllowed() || _windowsPreloadDone) return;
    for (const Ref<WindowDefinition>& definition : _WindowDefinitions)
        if (definition && definition->PreloadSetting == WindowPreloadSetting::Preload) PreloadWindow(definition);
    _windowsPreloadDone = true;
    _windowsPreloadedSignal.Dispatch();
}

Routine WindowManager::PreloadWindowsAsync(Callback<void()> onFinished, Callback<void(float)> onProgress) {
    if (!IsPoolingAllowed()) {
        onFinished();
        co_return;
    }
    if (_windowsPreloadDone) co_return;
    co_await NextFrame();
    std::vector<Ref<WindowDefinition>> definitions;
    for (const Ref<WindowDefinition>& definition : _WindowDefinitions)
        if (definition && definition->PreloadSetting == WindowPreloadSetting::Preload) definitions.push_back(definition);
    for (std::size_t i = 0; i < definitions.size(); ++i) {
        co_await LoadWindowAsync(definitions[i], true);
        onProgress(static_cast<float>(i + 1) / static_cast<float>(definitions.size()));
        co_await NextFrame();
    }
    _windowsPreloadDone = true;
    _windowsPreloadedSignal.Dispatch();
    onFinished();
}

// ---- Opening

WindowManager::WindowPtr WindowManager::OpenWindowOnRoot(Ref<WindowDefinition> definition, const Value& context,
                                                         WindowDetail::ClosedCallback onClosed, OpenedCallback onOpened) {
    return OpenWindowInternal(definition, nullptr, context, std::move(onClosed), std::move(onOpened));
}
WindowManager::WindowPtr WindowManager::OpenWindow(Ref<WindowDefinition> definition, WindowPtr parent, const Value& context,
                                                   WindowDetail::ClosedCallback onClosed, OpenedCallback onOpened) {
    return OpenWindowInternal(definition, parent, context, std::move(onClosed), std::move(onOpened));
}
WindowManager::WindowPtr WindowManager::OpenWindow(Ref<WindowDefinition> definition, const BaseWindowController& parent,
                                                   const Value& context, WindowDetail::ClosedCallback onClosed, OpenedCallback onOpened) {
    return OpenWindowInternal(definition, GetOpenedWindow(parent.UniqueWindowID()), context, std::move(onClosed), std::move(onOpened));
}

WindowManager::WindowPtr WindowManager::OpenWindowInternal(Ref<WindowDefinition> definition, const WindowPtr& parent, const Value& context,
                                                           WindowDetail::ClosedCallback onClosed, OpenedCallback onOpened) {
    if (!definition) return nullptr;
    WindowPtr window = GetPreloadedWindow(definition);
    const auto isOpening = [&] { return window->State() == WindowState::Opening; };  // false once a hook has closed the window again
    try {
        if (!window) window = LoadWindow(definition);
        if (!window) return nullptr;

        if (onOpened) window->AddOnOpened(std::move(onOpened));
        if (onClosed) window->AddOnClosed(std::move(onClosed));
        BaseWindowController& controller = *window->WindowController();
        controller.WindowWillOpen(definition->PoolingBehaviour);
        if (definition->PoolingBehaviour == WindowHidingBehaviour::Deactivate) controller.GetSceneObject().SetActive(true);
        AddWindowToParentView(*window, parent);
        _openedWindows.push_back(window);
        controller.PrepareToOpenWindow(context);

        window->SetState(WindowState::Opening);
        controller.OnWindowOpening();
        if (isOpening()) DispatchEvent(WindowEventType::Opening, window.get());
        UpdateFocus();
        if (controller.WindowOccludesView() == WindowOccludingView::SinceOpening) UpdateOcclusionStates();
        if (isOpening()) window->OpenBehavior();
        if (isOpening()) controller.WindowOpeningHandler({this, [this, window] { OnWindowOpened(*window); }});
        return window;
    } catch (const std::exception& error) {
        if (window) ClearWindow(window);
        DispatchException(error);
        return nullptr;
    }
}

static int TopSiblingIndex(const BaseWindowController& window) {  // of the window and all its child windows
    int top = window.GetTransform().SiblingIndex();
    for (const Ref<EventBehaviour>& child : window.ChildEventBehaviors())
        if (const auto* childWindow = Cast<BaseWindowController>(child.Get())) top = std::max(top, TopSiblingIndex(*childWindow));
    return top;
}

void WindowManager::AddWindowToParentView(WindowDetail& window, const WindowPtr& parent) {
    Transform& root = window.RootSceneObject()->GetTransform();
    BaseWindowController* parentController = parent ? parent->WindowController() : nullptr;
    if (parentController) {
        root.SetSiblingIndex(INT_MAX);  // first to the end, so that the index of the parent no longer changes
        root.SetSiblingIndex(TopSiblingIndex(*parentController) + 1);
        parentController->AddChildBehaviour(*window.WindowController());
    } else {
        _mainLayerViewEvents->AddChildBehaviour(*window.WindowController());
        root.SetSiblingIndex(INT_MAX);
    }
}

void WindowManager::OnWindowOpened(WindowDetail& window) {
    if (window.State() != WindowState::Opening) return;
    window.SetState(WindowState::Opened);
    if (window.State() != WindowState::Opened) return;  // a callback has closed the window again
    DispatchEvent(WindowEventType::Open, &window);
    UpdateOcclusionStates();  // a child window may have opened below another window
}

static bool IsOnScreen(const WindowDetail& window) {  // false while the window is still being prepared
    return window.State() == WindowState::Opening || window.State() == WindowState::Opened || window.State() == WindowState::Closing;
}

// Removes all traces of a window that is destroyed or could not be opened.
void WindowManager::ClearWindow(const WindowPtr& window) {
    const bool wasOnScreen = IsOnScreen(*window);
    std::erase(_openedWindows, window);
    std::erase(_allWindows, window);
    if (_windowDetailInFocus == window) _windowDetailInFocus = nullptr;
    if (SceneObject* root = window->RootSceneObject()) Destroy(root);
    window->Recycle();
    UpdateOcclusionStates();  // reactivates occluded windows; UpdateFocus ignores inactive ones
    UpdateFocus();
    if (wasOnScreen && _openedWindows.empty()) DispatchEvent(WindowEventType::AllClosed, nullptr);
}

// ---- Closing

bool WindowManager::CloseWithResult(const WindowPtr& window, const Value& result) {
    if (!window) return false;
    if (window->State() == WindowState::Opened && !result.IsNull()) window->SetWindowResult(result);
    return CloseWindowInternal(window);
}

void WindowManager::DispatchEvent(WindowEventType event, WindowDetail* window) {
    TryOrLogError([&] { _windowEventSignal.Dispatch(event, window); });
}

void WindowManager::BeginClosing(WindowDetail& window, BaseWindowController& controller) {
    window.SetState(WindowState::Closing);
    TryOrLogError([&] { controller.OnWindowClosing(); });
    DispatchEvent(WindowEventType::Closing, &window);
    UpdateOcclusionStates();
}

bool WindowManager::CloseWindowInternal(const WindowPtr& window) {
    if (!window->WindowController()) {
        ClearWindow(window);
        return true;
    }
    if (window->State() != WindowState::Opened) return false;
    BaseWindowController& controller = *window->WindowController();
    BeginClosing(*window, controller);
    controller.WindowClosingHandler({this, [this, window] { CleanupClosedWindow(window); }});
    return true;
}

bool WindowManager::CloseWindowImmediately(const WindowPtr& window) {
    if (!IsWindowOpened(window)) return false;
    if (!window->WindowController()) {
        ClearWindow(window);
        return true;
    }
    if (!IsOnScreen(*window)) return false;
    BaseWindowController& controller = *window->WindowController();
    for (const Ref<EventBehaviour>& child : std::vector(controller.ChildEventBehaviors()))
        if (auto* childWindow = Cast<BaseWindowController>(child.Get())) childWindow->CloseWindowImmediately();
    if (!IsOnScreen(*window)) return true;  // closing a child has closed this window, too
    if (window->State() == WindowState::Closing) {
        controller.EndClosingInProgress();
    } else {
        BeginClosing(*window, controller);
        controller.WindowClosingImmediatelyHandler({this, [this, window] { CleanupClosedWindow(window); }});
    }
    return true;
}

void WindowManager::CleanupClosedWindow(const WindowPtr& window) {
    if (window->State() != WindowState::Closing) return;
    const WindowDetail::ClosedNotification closedNotification = window->ExtractClosedNotification();
    BaseWindowController& controller = *window->WindowController();
    std::exception_ptr failure;  // rethrown when the window has been removed
    try {
        window->ClosedBehavior(false);
    } catch (const std::exception&) {
        failure = std::current_exception();
    }

    controller.RemoveFromParent();
    for (const Ref<EventBehaviour>& child : std::vector(controller.ChildEventBehaviors())) {
        if (!Cast<BaseWindowController>(child.Get())) continue;
        controller.RemoveChildBehaviour(child);
        _mainLayerViewEvents->AddChildBehaviour(*child);  // child windows stay open without a parent
    }
    std::erase(_openedWindows, window);
    UpdateFocus();

    const bool isPooled = window->WindowDefinition()->PreloadSetting != WindowPreloadSetting::LoadAndDestroy && IsPoolingAllowed();
    window->SetState(isPooled ? WindowState::Pooled : WindowState::Closed);
    UpdateOcclusionStates();
    if (!isPooled) {
        TryOrLogError([&] { controller.OnWindowWillBeDestroyed(); });
        std::erase(_allWindows, window);
        Destroy(window->RootSceneObject());
        window->Clear();
    }

    DispatchEvent(WindowEventType::Closed, window.get());
    if (_openedWindows.empty()) DispatchEvent(WindowEventType::AllClosed, nullptr);
    closedNotification.Dispatch();
    if (failure) std::rethrow_exception(failure);
}

void WindowManager::CloseAllWindows() {
    const std::vector<WindowPtr> windows = _openedWindows;
    for (std::size_t i = windows.size(); i-- > 0;) CloseWindow(windows[i]);
}
void WindowManager::CloseAllWindowsImmediately() {
    const std::vector<WindowPtr> windows = _openedWindows;
    for (std::size_t i = windows.size(); i-- > 0;) CloseWindowImmediately(windows[i]);
}

void WindowManager::OnWindowCloseRequest(WindowDetail& window, bool immediately) {
    for (const WindowPtr& opened : std::vector<WindowPtr>(_openedWindows)) {
        if (opened.get() != &window) continue;
        if (immediately)
            CloseWindowImmediately(opened);
        else
            CloseWindowInternal(opened);
    }
}

void WindowManager::DestroyWindow(const WindowPtr& window) {
    if (!window || window->State() == WindowState::Undefined) return;
    CloseWindowImmediately(window);
    if (BaseWindowController* controller = window->WindowController()) TryOrLogError([&] { controller->OnWindowWillBeDestroyed(); });
    ClearWindow(window);  // even if one of its callbacks has opened the window again
}

void WindowManager::DestroyPooledWindows() {
    for (const WindowPtr& window : std::vector<WindowPtr>(_allWindows))
        if (window->State() == WindowState::Pooled) DestroyWindow(window);
}

// ---- Lookup

template <class Predicate>
static WindowManager::WindowPtr FindWindow(const std::vector<WindowManager::WindowPtr>& windows, Predicate predicate) {
    const auto found = std::find_if(windows.begin(), windows.end(), predicate);
    return found == windows.end() ? nullptr : *found;
}
WindowManager::WindowPtr WindowManager::GetOpenedWindow(int uniqueID) const {
    return FindWindow(_openedWindows, [&](const WindowPtr& window) { return window->UniqueID() == uniqueID; });
}
WindowManager::WindowPtr WindowManager::GetOpenedWindow(std::string_view windowID) const {
    return FindWindow(_openedWindows, [&](const WindowPtr& window) { return window->WindowDefinition()->ID == windowID; });
}
WindowManager::WindowPtr WindowManager::GetOpenedWindow(Ref<WindowDefinition> definition) const {
    return FindWindow(_openedWindows, [&](const WindowPtr& window) { return window->WindowDefinition() == definition; });
}
bool WindowManager::IsWindowOpened(const WindowPtr& window) const {
    return window && std::find(_openedWindows.begin(), _openedWindows.end(), window) != _openedWindows.end();
}
WindowManager::WindowPtr WindowManager::GetPreloadedWindow(Ref<WindowDefinition> definition) const {
    return FindWindow(_allWindows, [&](const WindowPtr& window) {
        return window->WindowDefinition() == definition && window->State() == WindowState::Pooled && window->WindowController();
    });
}
WindowDefinition* WindowManager::GetWindowDefinitionFromID(std::string_view id) const {
    for (const Ref<WindowDefinition>& definition : _WindowDefinitions)
        if (definition && definition->ID == id) return definition.Get();
    return nullptr;
}
WindowManager::WindowPtr WindowManager::GetParentWindowDetail(const SceneObject& object) {
    const auto* controller = object.FindUpwards<BaseWindowController>(true);
    return controller ? controller->GetOpenedWindowDetail() : nullptr;
}

// Returns the topmost open window that satisfies the predicate, or null.
template <class Predicate> static WindowManager::WindowPtr FindTopmostWindow(const WindowManager& manager, Predicate predicate) {
    if (manager.OpenedWindows().empty()) return nullptr;  // saves a search through all pooled windows
    const Transform& layer = *manager.MainUI();
    for (int i = layer.ChildCount(); i-- > 0;) {
        const SceneObject& object = layer.Child(i).GetSceneObject();
        const auto* controller = object.IsActive() ? object.Get<BaseWindowController>() : nullptr;
        const WindowManager::WindowPtr window = controller ? manager.GetOpenedWindow(controller->UniqueWindowID()) : nullptr;
        if (window && predicate(*window)) return window;
    }
    return nullptr;
}

WindowManager::WindowPtr WindowManager::GetTopWindow(const std::vector<std::string>& windowsToIgnore) const {
    return FindTopmostWindow(*this, [&](const WindowDetail& window) {
        return std::find(windowsToIgnore.begin(), windowsToIgnore.end(), window.WindowDefinition()->ID) == windowsToIgnore.end();
    });
}

void WindowManager::UpdateFocus() {
    const WindowPtr next = FindTopmostWindow(
        *this, [](const WindowDetail& window) { return window.State() == WindowState::Opening || window.State() == WindowState::Opened; });
    const WindowPtr previous = _windowDetailInFocus;
    if (next == previous && (!next || next->HasFocus())) return;

    if (previous && previous->HasFocus()) {
        previous->SetHasFocus(false);
        return UpdateFocus();  // start again, because a hook may have opened or closed windows
    }
    _windowDetailInFocus = next;
    if (next) next->SetHasFocus(true);
}

static bool OccludesView(WindowState state, WindowOccludingView since) {
    if (state == WindowState::Opening) return since == WindowOccludingView::SinceOpening;
    return state == WindowState::Opened && since != WindowOccludingView::Never;
}

void WindowManager::UpdateOcclusionStates() {
    const int updateCount = ++_occlusionUpdateCount;
    std::vector<WindowPtr> windows = _openedWindows;
    std::erase_if(windows, [](const WindowPtr& window) { return !window->WindowController(); });
    const auto siblingIndex = [](const WindowPtr& window) { return window->WindowController()->GetTransform().SiblingIndex(); };
    std::ranges::sort(windows, std::ranges::greater(), siblingIndex);

    // From top to bottom: below the first window that occludes the view, all windows are occluded.
    bool isOccluded = false;
    for (const WindowPtr& window : windows) {
        BaseWindowController* controller = window->WindowController();
        if (!controller) continue;

        // A window that is not visible yet is not hidden before it has opened, and a closing window is not shown again.
        const bool isNotYetVisible = window->State() == WindowState::Opening && !controller->IsViewVisible();
        const bool staysAsItIs = isOccluded ? isNotYetVisible : window->State() == WindowState::Closing;
        if (!staysAsItIs) TryOrLogError([&] { controller->SetIsOccluded(isOccluded); });
        if (updateCount != _occlusionUpdateCount) return;  // a hook has opened or closed a window, which has updated all windows

        if (OccludesView(window->State(), controller->WindowOccludesView())) isOccluded = true;
    }
    SetViewOccluded(isOccluded);
}

void WindowManager::SetViewOccluded(bool occluded) {
    const bool hasChanged = _viewOccluded != occluded;
    _viewOccluded = occluded;
    if (hasChanged) TryOrLogError([&] { _viewOcclusionChangeSignal.Dispatch(occluded); });
    if (!_HideBottomUIWhenOccluded) return;
    if (auto* canvas = _BottomUI->Get<Canvas>()) canvas->SetEnabled(!_viewOccluded);
}

// ---- Errors, TopUI and positions

void WindowManager::DispatchException(const std::exception& error) {
    Log::Exception(error);
    auto* manager = Core::AGame::Service<WindowManager>();
    if (!manager) return;
    manager->_windowErrorSignal.Dispatch(error);
    if (manager->_RethrowErrorInWindows) throw;
}

void WindowManager::AddViewToTopUI(Ref<Transform> root, Ref<EventBehaviour> rootBehaviour, bool asFirstChild) {
    if (!root) return;
    root->SetParent(_TopUI, false);
    if (rootBehaviour) _topLayerParentView->AddChildBehaviour(*rootBehaviour);
    root->SetSiblingIndex(asFirstChild ? 0 : INT_MAX);
}
void WindowManager::RemoveViewFromTopUI(Ref<EventBehaviour> rootBehaviour) { _topLayerParentView->RemoveChildBehaviour(rootBehaviour); }

Vec3 WindowManager::TransformScreenPositionToWindowSpace(Vec3 screenPosition) const {
    return _WindowPositionTranslator ? _WindowPositionTranslator->ScreenToWorld(screenPosition) : Vec3(0);
}
Vec3 WindowManager::TransformScreenPositionToTopUI(Vec3 screenPosition, bool clampToZPlane) const {
    if (!_WindowPositionTranslator) return Vec3(0);
    if (clampToZPlane) screenPosition.z = _TopUI->LocalPosition().z;
    return _WindowPositionTranslator->ScreenToWorld(screenPosition, false);
}
Vec3 WindowManager::TransformWorldPositionToWindowSpace(Vec3 worldPosition, const Camera& worldCamera) const {
    return TransformScreenPositionToWindowSpace(worldCamera.WorldToScreen(worldPosition));
}

void WindowPositionTranslator::Describe(TypeBuilder<WindowPositionTranslator>& type) { type.Base<ACanvasPositionTranslator>(); }
void WindowPositionTranslator::RegisterService() {
    if (!Core::AGame::IsServiceRegisteredWith<WindowPositionTranslator>(Value(this)))
        Core::AGame::RegisterService<WindowPositionTranslator>(Value(this));
}
void WindowPositionTranslator::UnregisterService() { Core::AGame::UnregisterService<WindowPositionTranslator>(Value(this)); }

}  // namespace Orvik::View::Window
