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
constexpr int LastSiblingIndex = INT_MAX;  // SetSiblingIndex() reduces this value to the last valid index

template <class T> T& GetOrAdd(SceneObject& object) { return SceneObjectExtensions::GetOrAddComponent<T>(object); }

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

// The game events of windows are passed from MainUI to TopUI, then to the object of this manager, and from there to the active screen.
void WindowManager::ConnectGameEvents() {
    _topLayerParentView = &GetOrAdd<BaseParentViewBehaviour>(_TopUI->GetSceneObject());
    _mainLayerViewEvents = &GetOrAdd<EventBehaviour>(_MainUI->GetSceneObject());
    _topLayerParentView->AddChildBehaviour(*_mainLayerViewEvents);
    _rootLayerViewEvents = &GetOrAdd<EventBehaviour>(GetSceneObject());
    _rootLayerViewEvents->AddChildBehaviour(*_topLayerParentView);
}
void WindowManager::PrepareCanvases() {
    for (const Ref<Transform>& layer : {_TopUI, _MainUI, _BottomUI}) {
        GetOrAdd<Canvas>(layer->GetSceneObject());
        if (!_MoveCanvasesToRoot) continue;
        layer->SetParent(nullptr);
        layer->SetSiblingIndex(LastSiblingIndex);
    }
}

Routine WindowManager::ServiceLoadingRoutine() {
    ConnectGameEvents();
    _topLayerParentView->OnShowView(nullptr);  // TopUI has no parent view that could show it
    PrepareCanvases();
    WindowDetail::WindowCloseRequest().AddListener({this, &WindowManager::OnWindowCloseRequest});
    if (_PreloadWindowsOnStart) co_await PreloadWindowsAtStartup();
}

Routine WindowManager::PreloadWindowsAtStartup() {
    const bool preloadOverSeveralFrames = _PreloadInRoutine;
    if (preloadOverSeveralFrames) {
        const auto onProgress = [this](float progress) { ServiceLoadingProgress = progress; };
        co_await PreloadWindowsAsync(/*onFinished=*/{}, {this, onProgress});
    } else {
        PreloadWindows();
    }
}

WindowManager::WindowPtr WindowManager::LoadWindow(Ref<WindowDefinition> definition) {
    const auto window = std::make_shared<WindowDetail>();
    const bool isLoaded = window->LoadWindow(definition, *_MainUI);
    if (!isLoaded) return nullptr;
    _allWindows.push_back(window);
    return window;
}
void WindowManager::MoveToPool(WindowDetail& window) {
    window.SetState(WindowState::Pooled);
    window.ClosedBehavior(/*isPreload=*/true);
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
    _allWindows.push_back(window);
    if (isPreload) MoveToPool(*window);
}

void WindowManager::PreloadWindows() {
    if (!IsPoolingAllowed() || _hasPreloadedWindows) return;
    for (const Ref<WindowDefinition>& definition : _WindowDefinitions)
        if (definition && definition->PreloadSetting == WindowPreloadSetting::Preload) PreloadWindow(definition);
    _hasPreloadedWindows = true;
    _windowsPreloadedSignal.Dispatch();
}

static std::vector<Ref<WindowDefinition>> FindDefinitionsToPreload(const std::vector<Ref<WindowDefinition>>& allDefinitions) {
    std::vector<Ref<WindowDefinition>> definitions;
    for (const Ref<WindowDefinition>& definition : allDefinitions)
        if (definition && definition->PreloadSetting == WindowPreloadSetting::Preload) definitions.push_back(definition);
    return definitions;
}

Routine WindowManager::PreloadWindowsAsync(Callback<void()> onFinished, Callback<void(float)> onProgress) {
    if (!IsPoolingAllowed()) {
        onFinished();
        co_return;
    }
    if (_hasPreloadedWindows) co_return;  // in this case, onFinished is not called
    co_await NextFrame();

    // Load at most one window per frame, so that the game does not freeze.
    const std::vector<Ref<WindowDefinition>> definitions = FindDefinitionsToPreload(_WindowDefinitions);
    for (std::size_t i = 0; i < definitions.size(); ++i) {
        co_await LoadWindowAsync(definitions[i], /*isPreload=*/true);
        onProgress(static_cast<float>(i + 1) / static_cast<float>(definitions.size()));
        co_await NextFrame();
    }

    _hasPreloadedWindows = true;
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
    try {
        if (!window) window = LoadWindow(definition);
        if (!window) return nullptr;

        if (onOpened) window->AddOnOpened(std::move(onOpened));
        if (onClosed) window->AddOnClosed(std::move(onClosed));
        OpenLoadedWindow(window, parent, context);
        return window;
    } catch (const std::exception& error) {
        if (window) ClearWindow(window);
        DispatchException(error);
        return nullptr;
    }
}

void WindowManager::OpenLoadedWindow(const WindowPtr& window, const WindowPtr& parent, const Value& context) {
    BaseWindowController& controller = *window->WindowController();
    const WindowHidingBehaviour hidingBehaviour = window->WindowDefinition()->PoolingBehaviour;
    controller.WindowWillOpen(hidingBehaviour);
    if (hidingBehaviour == WindowHidingBehaviour::Deactivate) controller.GetSceneObject().SetActive(true);

    AddWindowToParentView(*window, parent);
    _openedWindows.push_back(window);
    controller.PrepareToOpenWindow(context);
    StartOpening(window, controller);
}

void WindowManager::StartOpening(const WindowPtr& window, BaseWindowController& controller) {
    // Each of the following steps calls hooks, which may close the window again.
    const auto isStillOpening = [&] { return window->State() == WindowState::Opening; };

    window->SetState(WindowState::Opening);
    controller.OnWindowOpening();
    if (isStillOpening()) DispatchEvent(WindowEventType::Opening, window.get());

    UpdateFocus();
    if (controller.WindowOccludesView() == WindowOccludingView::SinceOpening) UpdateOcclusionStates();
    if (!isStillOpening()) return;

    // Show the window and start the opening animation.
    window->OpenBehavior();
    if (!isStillOpening()) return;
    controller.WindowOpeningHandler({this, [this, window] { OnWindowOpened(*window); }});
}

// Returns the highest sibling index of a window and all its child windows.
static int TopSiblingIndex(const BaseWindowController& window) {
    int topIndex = window.GetTransform().SiblingIndex();
    for (const Ref<EventBehaviour>& child : window.ChildEventBehaviors()) {
        const auto* childWindow = Cast<BaseWindowController>(child.Get());
        if (childWindow) topIndex = std::max(topIndex, TopSiblingIndex(*childWindow));
    }
    return topIndex;
}

// Places a child window directly above its parent and the parent's other child windows.
static void PlaceAboveParent(Transform& childWindow, const BaseWindowController& parent) {
    // Moving the window can change the sibling indices of the others. So move it to the end before reading their indices.
    childWindow.SetSiblingIndex(LastSiblingIndex);
    const int topIndex = TopSiblingIndex(parent);
    childWindow.SetSiblingIndex(topIndex + 1);
}

void WindowManager::AddWindowToParentView(WindowDetail& window, const WindowPtr& parent) {
    Transform& root = window.RootSceneObject()->GetTransform();
    BaseWindowController* parentController = parent ? parent->WindowController() : nullptr;

    // A window without a parent appears above all other windows.
    if (!parentController) {
        _mainLayerViewEvents->AddChildBehaviour(*window.WindowController());
        root.SetSiblingIndex(LastSiblingIndex);
        return;
    }

    PlaceAboveParent(root, *parentController);
    parentController->AddChildBehaviour(*window.WindowController());
}

void WindowManager::OnWindowOpened(WindowDetail& window) {
    if (window.State() != WindowState::Opening) return;
    window.SetState(WindowState::Opened);
    if (window.State() != WindowState::Opened) return;  // a callback has closed the window again
    DispatchEvent(WindowEventType::Open, &window);
    UpdateOcclusionStates();  // the window may now occlude other windows, or be occluded itself
}

static bool IsOnScreen(const WindowDetail& window) {  // also false while the window is still being prepared
    return window.State() == WindowState::Opening || window.State() == WindowState::Opened || window.State() == WindowState::Closing;
}

// Destroys a window and removes it from all lists. Also used for windows that could not be opened.
void WindowManager::ClearWindow(const WindowPtr& window) {
    const bool wasOnScreen = IsOnScreen(*window);  // read now, because Recycle() resets the state

    std::erase(_openedWindows, window);
    std::erase(_allWindows, window);
    if (_focusedWindow == window) _focusedWindow = nullptr;
    if (SceneObject* root = window->RootSceneObject()) Destroy(root);
    window->Recycle();

    // UpdateOcclusionStates() reactivates windows that are no longer occluded. Call it first, because UpdateFocus() ignores inactive
    // windows.
    UpdateOcclusionStates();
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
    // A window without a controller cannot be closed as usual, so remove the window immediately.
    if (!window->WindowController()) {
        ClearWindow(window);
        return true;
    }
    if (window->State() != WindowState::Opened) return false;

    // Close the window. CleanupClosedWindow() is called after the closing animation, or immediately if there is none.
    BaseWindowController& controller = *window->WindowController();
    BeginClosing(*window, controller);
    const Callback<void()> onClosed(this, [this, window] { CleanupClosedWindow(window); });
    controller.WindowClosingHandler(onClosed);
    return true;
}

static void CloseChildWindowsImmediately(const BaseWindowController& controller) {
    // Copy the list, because closing a window changes it.
    const std::vector<Ref<EventBehaviour>> children = controller.ChildEventBehaviors();
    for (const Ref<EventBehaviour>& child : children) {
        auto* childWindow = Cast<BaseWindowController>(child.Get());
        if (childWindow) childWindow->CloseWindowImmediately();
    }
}

bool WindowManager::CloseWindowImmediately(const WindowPtr& window) {
    if (!IsWindowOpened(window)) return false;

    // A window without a controller cannot be closed as usual, so remove the window immediately.
    if (!window->WindowController()) {
        ClearWindow(window);
        return true;
    }
    if (!IsOnScreen(*window)) return false;  // the window is still being prepared

    BaseWindowController& controller = *window->WindowController();
    CloseChildWindowsImmediately(controller);
    const bool isStillOpen = IsOnScreen(*window);  // false if a hook of a child window has already closed this window
    if (isStillOpen) FinishClosingImmediately(window, controller);
    return true;
}

void WindowManager::FinishClosingImmediately(const WindowPtr& window, BaseWindowController& controller) {
    // If the window is already closing, finish its closing animation, which then calls CleanupClosedWindow().
    if (window->State() == WindowState::Closing) {
        controller.EndClosingInProgress();
        return;
    }

    BeginClosing(*window, controller);
    controller.WindowClosingImmediatelyHandler({this, [this, window] { CleanupClosedWindow(window); }});
}

void WindowManager::DestroyClosedWindow(const WindowPtr& window, BaseWindowController& controller) {
    TryOrLogError([&] { controller.OnWindowWillBeDestroyed(); });
    std::erase(_allWindows, window);
    Destroy(window->RootSceneObject());
    window->Clear();
}

void WindowManager::MoveChildWindowsToMainLayer(BaseWindowController& parent) {
    for (const Ref<EventBehaviour>& child : std::vector(parent.ChildEventBehaviors())) {
        const bool isWindow = Cast<BaseWindowController>(child.Get()) != nullptr;
        if (!isWindow) continue;
        parent.RemoveChildBehaviour(child);
        _mainLayerViewEvents->AddChildBehaviour(*child);
    }
}

// Hides or deactivates the window, and calls its hook OnWindowClosed(). Returns the exception if this fails, otherwise null.
static std::exception_ptr HideClosedWindow(WindowDetail& window) {
    try {
        window.ClosedBehavior(/*isPreload=*/false);
        return nullptr;
    } catch (const std::exception&) {
        return std::current_exception();
    }
}

// Called after the closing animation, or immediately if the window closes without an animation.
void WindowManager::CleanupClosedWindow(const WindowPtr& window) {
    if (window->State() != WindowState::Closing) return;
    const WindowDetail::ClosedNotification closedNotification = window->ExtractClosedNotification();
    BaseWindowController& controller = *window->WindowController();

    const std::exception_ptr hookError = HideClosedWindow(*window);
    RemoveFromOpenedWindows(window, controller);
    PoolOrDestroyClosedWindow(window, controller);

    DispatchEvent(WindowEventType::Closed, window.get());
    if (_openedWindows.empty()) DispatchEvent(WindowEventType::AllClosed, nullptr);
    closedNotification.Dispatch();
    if (hookError) std::rethrow_exception(hookError);  // only now, so that the window is always removed
}

void WindowManager::RemoveFromOpenedWindows(const WindowPtr& window, BaseWindowController& controller) {
    controller.RemoveFromParent();
    MoveChildWindowsToMainLayer(controller);  // child windows stay open, but without a parent window
    std::erase(_openedWindows, window);
    UpdateFocus();
}

void WindowManager::PoolOrDestroyClosedWindow(const WindowPtr& window, BaseWindowController& controller) {
    const bool isPooled = window->WindowDefinition()->PreloadSetting != WindowPreloadSetting::LoadAndDestroy && IsPoolingAllowed();
    window->SetState(isPooled ? WindowState::Pooled : WindowState::Closed);
    UpdateOcclusionStates();
    if (!isPooled) DestroyClosedWindow(window, controller);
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
    BaseWindowController* controller = window->WindowController();
    if (controller) TryOrLogError([&] { controller->OnWindowWillBeDestroyed(); });
    ClearWindow(window);  // destroys the window even if a callback has opened it again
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

// Returns the topmost open window that is active and satisfies the predicate, or null.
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
        const auto ignoredID = std::find(windowsToIgnore.begin(), windowsToIgnore.end(), window.WindowDefinition()->ID);
        return ignoredID == windowsToIgnore.end();
    });
}

static bool CanHaveFocus(const WindowDetail& window) {
    return window.State() == WindowState::Opening || window.State() == WindowState::Opened;
}

// Gives the focus to the topmost active window that is not being closed.
void WindowManager::UpdateFocus() {
    const WindowPtr topWindow = FindTopmostWindow(*this, CanHaveFocus);
    const WindowPtr previousWindow = _focusedWindow;
    const bool isUpToDate = topWindow == previousWindow && (!topWindow || topWindow->HasFocus());
    if (isUpToDate) return;

    // Take the focus from the previous window. Then start again, because a hook may have opened or closed windows.
    if (previousWindow && previousWindow->HasFocus()) {
        previousWindow->SetHasFocus(false);
        UpdateFocus();
        return;
    }

    _focusedWindow = topWindow;
    if (topWindow) topWindow->SetHasFocus(true);
}

static bool OccludesEverythingBelow(WindowState state, WindowOccludingView beginOfOcclusion) {
    if (state == WindowState::Opening) return beginOfOcclusion == WindowOccludingView::SinceOpening;
    return state == WindowState::Opened && beginOfOcclusion != WindowOccludingView::Never;
}

static std::vector<WindowManager::WindowPtr> SortFromTopToBottom(std::vector<WindowManager::WindowPtr> windows) {
    using WindowPtr = WindowManager::WindowPtr;
    std::erase_if(windows, [](const WindowPtr& window) { return !window->WindowController(); });
    const auto siblingIndex = [](const WindowPtr& window) { return window->WindowController()->GetTransform().SiblingIndex(); };
    std::ranges::sort(windows, std::ranges::greater(), siblingIndex);
    return windows;
}

static bool CanChangeOcclusion(const WindowDetail& window, bool isOccluded) {
    // A closing window is not shown again.
    if (!isOccluded) return window.State() != WindowState::Closing;

    // A window that opens behind an occluding window is hidden a little later, at the latest when it has opened.
    const bool hasJustBegunToOpen = window.State() == WindowState::Opening && !window.WindowController()->IsViewVisible();
    return !hasJustBegunToOpen;
}

void WindowManager::UpdateOcclusionStates() {
    ++_occlusionUpdateCount;
    const int updateNumber = _occlusionUpdateCount;

    // Tell the open windows, and finally the screen, whether a window above occludes them.
    bool isOccluded = false;
    for (const WindowPtr& window : SortFromTopToBottom(_openedWindows)) {
        BaseWindowController* controller = window->WindowController();
        if (!controller) continue;

        if (CanChangeOcclusion(*window, isOccluded)) TryOrLogError([&] { controller->SetIsOccluded(isOccluded); });

        // A hook of the window may have opened or closed another window. Then a nested call of this function has updated all windows.
        const bool wasUpdatedByNestedCall = _occlusionUpdateCount != updateNumber;
        if (wasUpdatedByNestedCall) return;

        const bool occludesWindowsBelow = OccludesEverythingBelow(window->State(), controller->WindowOccludesView());
        if (occludesWindowsBelow) isOccluded = true;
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
    root->SetSiblingIndex(asFirstChild ? 0 : LastSiblingIndex);
}
void WindowManager::RemoveViewFromTopUI(Ref<EventBehaviour> rootBehaviour) { _topLayerParentView->RemoveChildBehaviour(rootBehaviour); }

Vec3 WindowManager::TransformScreenPositionToWindowSpace(Vec3 screenPosition) const {
    return _WindowPositionTranslator ? _WindowPositionTranslator->ScreenToWorld(screenPosition) : Vec3(0);
}
Vec3 WindowManager::TransformScreenPositionToTopUI(Vec3 screenPosition, bool clampToZPlane) const {
    if (!_WindowPositionTranslator) return Vec3(0);
    if (clampToZPlane) screenPosition.z = _TopUI->LocalPosition().z;
    return _WindowPositionTranslator->ScreenToWorld(screenPosition, /*clampToPlane=*/false);
}
Vec3 WindowManager::TransformWorldPositionToWindowSpace(Vec3 worldPosition, const Camera& worldCamera) const {
    return TransformScreenPositionToWindowSpace(worldCamera.WorldToScreen(worldPosition));
}

void WindowPositionTranslator::Describe(TypeBuilder<WindowPositionTranslator>& type) { type.Base<ACanvasPositionTranslator>(); }
void WindowPositionTranslator::RegisterService() {
    const bool isRegistered = Core::AGame::IsServiceRegisteredWith<WindowPositionTranslator>(Value(this));
    if (!isRegistered) Core::AGame::RegisterService<WindowPositionTranslator>(Value(this));
}
void WindowPositionTranslator::UnregisterService() { Core::AGame::UnregisterService<WindowPositionTranslator>(Value(this)); }

}  // namespace Orvik::View::Window
