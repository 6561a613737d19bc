#include "framework/view/screen/ScreenManager.h"

#include "engine/core/Log.h"
#include "engine/core/TryOrLog.h"
#include "engine/platform/Application.h"
#include "engine/platform/Preferences.h"
#include "engine/ui/Canvas.h"

using namespace Engine;

namespace Orvik::View::Screen {
namespace {
constexpr std::string_view PreloadPreferenceKey = "Orvik_Screen_PreloadTurnedOn";
}

void ScreenPreloadSettings::Describe(TypeBuilder<ScreenPreloadSettings>& type) {
    type.Field<&ScreenPreloadSettings::ID>("ID").Field<&ScreenPreloadSettings::PreloadType>("PreloadType");
}

void ScreenManager::Describe(TypeBuilder<ScreenManager>& type) {
    type.Base<ABaseServiceManager<ScreenManager>>()
        .Field<&ScreenManager::_UseTransitionManager>("_UseTransitionManager")
        .Field<&ScreenManager::_DefaultLoadThreadPriority>("_DefaultLoadThreadPriority")
        .Field<&ScreenManager::_PreloadTime>("_PreloadTime")
        .Field<&ScreenManager::_DefaultWaitFramesAfterLoad>("_DefaultWaitFramesAfterLoad")
        .Field<&ScreenManager::_ScreenPreloadSetting>("_ScreenPreloadSetting");
}

bool ScreenManager::PreloadUserTurnedOn() { return Preferences::Int(PreloadPreferenceKey, 1) == 1; }
void ScreenManager::SetPreloadUserTurnedOn(bool on) {
    Preferences::SetInt(PreloadPreferenceKey, on);
    Preferences::Save();
}

void ScreenManager::OnWake() {
    ABaseServiceManager<ScreenManager>::OnWake();
    if (_PreloadTime == ScreensPreloadTime::OnAwake) StartRoutine(PreloadScreensInternal({}));
    Core::AGame::WhenService<Window::WindowManager>().Then({this, &ScreenManager::OnWindowManagerReady});
}
void ScreenManager::OnStart() {
    if (_PreloadTime == ScreensPreloadTime::OnStart) StartRoutine(PreloadScreensInternal({}));
}

void ScreenManager::OnWindowManagerReady(Ref<Window::WindowManager> windows) {
    _windowManager = windows;
    windows->WindowEventSignal().AddListener({this, &ScreenManager::OnWindowEvent});
    windows->ViewOcclusionChangeSignal().AddListener({this, &ScreenManager::OnViewOcclusionChange});
}

// ---- Preloading

Routine ScreenManager::LoadingRoutine() {
    const bool isRegistered = Core::AGame::IsServiceRegisteredWith<ScreenManager>(Value(this));
    if (!isRegistered) {  // a second call of this function must not register the manager again
        ApplyDestroyProtectionType();
        OnLoaded();
    }
    if (_PreloadTime == ScreensPreloadTime::InLoadingRoutine) co_await PreloadScreensInternal({});
}
float ScreenManager::GetLoadingProgress() const {
    const bool preloadsInLoadingRoutine = _PreloadTime == ScreensPreloadTime::InLoadingRoutine && PreloadUserTurnedOn();
    return preloadsInLoadingRoutine ? _preloadProgress : 1;
}

void ScreenManager::PreloadScreens(Callback<void(bool)> onPreloadResult) {
    if (_PreloadTime == ScreensPreloadTime::Manual)
        StartRoutine(PreloadScreensInternal(std::move(onPreloadResult)));
    else
        onPreloadResult(false);
}

void ScreenManager::FinishPreloading() {
    _preloadProgress = 1;
    _preloaded = true;
    _onPreloadCompleteSignal.Dispatch();
}

static bool IsBeingPreloaded(const ScreenDetail& screen) {
    const bool hasFinished = screen.IsLoaded() || screen.LoadError();
    return screen.PreloadSetting == ScreenPreloadType::Preload && !hasFinished;
}

// Updates _preloadProgress. Returns true while a screen is still being preloaded.
bool ScreenManager::UpdatePreloadProgress() {
    // Add up the progress of the screens. The screens after the first unfinished one do not count yet.
    bool isPreloading = false;
    float totalProgress = 0;
    for (const ScreenPtr& screen : _screenDetails) {
        totalProgress += screen->LoadProgress();
        isPreloading = IsBeingPreloaded(*screen);
        if (isPreloading) break;
    }

    const auto screenCount = static_cast<float>(_ScreenPreloadSetting.size());
    _preloadProgress = totalProgress / screenCount;
    return isPreloading;
}

void ScreenManager::StartPreloading() {
    for (const auto& [id, preloadType] : _ScreenPreloadSetting) {
        const ScreenPtr screen = GetScreenDetail(id);
        screen->PreloadSetting = preloadType;
        if (preloadType == ScreenPreloadType::Preload) screen->PreloadScene(*this);
    }
}

Routine ScreenManager::PreloadScreensInternal(Callback<void(bool)> onPreloadResult) {
    co_await Core::WaitForService<Window::WindowManager>();
    const bool isPreloadingAllowed = PreloadUserTurnedOn();
    if (!isPreloadingAllowed || _preloaded) {
        _preloadProgress = 1;
        onPreloadResult(false);
        co_return;
    }

    StartPreloading();
    bool isPreloading = !_ScreenPreloadSetting.empty();
    while (isPreloading) {
        isPreloading = UpdatePreloadProgress();
        co_await NextFrame();
    }
    FinishPreloading();
    onPreloadResult(true);
}

// ---- Changing

bool ScreenManager::ChangeScreen(const std::string& sceneName, ScreenParams parameters) {
    if (sceneName.empty() || IsChanging()) return false;
    _changingState = true;
    StartRoutine(ChangeScreenRoutine(sceneName, std::move(parameters)));
    return true;
}

Routine ScreenManager::ChangeScreenRoutine(std::string sceneName, ScreenParams parameters) {
    _nextScreenName = sceneName;
    bool isLoaded = false;
    try {
        co_await RunScreenChangeController(sceneName, std::move(parameters));
        isLoaded = _screenChangeController->LoadedOk();
    } catch (const std::exception& error) {
        Log::Exception(error, this);
        if (_screenChangeController) _screenChangeController->Revert();
    }

    // After a failed change, the active screen is usually the old one.
    UpdateActiveScreen(/*isNewlyOpened=*/isLoaded);
    FinishScreenChange();  // before the signal, so that a listener can already start the next change
    if (isLoaded) _onScreenChangedSignal.Dispatch(sceneName);
}

void ScreenManager::UpdateActiveScreen(bool isNewlyOpened) {
    BaseScreenController* controller = ActiveSceneController();
    if (!controller) return;
    if (isNewlyOpened) TryOrLog([&] { controller->OnScreenOpened(); }, controller);

    // Windows that were opened or closed during the screen change have not affected the focus and the occlusion of the screen yet.
    controller->SetFocus(!HasOpenWindows());
    controller->SetOccluded(_occluded);
}

void ScreenManager::FinishScreenChange() {
    _nextScreenName.clear();
    _changingState = false;
    AScreenChangeController* finishedController = std::exchange(_screenChangeController, nullptr);
    if (finishedController) finishedController->Clear();
}

Routine ScreenManager::RunScreenChangeController(const std::string& sceneName, ScreenParams parameters) {
    _onScreenWillChangeSignal.Dispatch();
    if (!_preloaded && _PreloadTime == ScreensPreloadTime::OnFirstScreenChange) co_await PreloadScreensInternal({});
    SelectScreenChangeController();
    co_await _screenChangeController->Run(sceneName, std::move(parameters));
}

void ScreenManager::SelectScreenChangeController() {
    IScreenTransitionManager::Preset preset{.WaitForUnloadBeforeLoad = false, .WaitFramesAfterLoad = _DefaultWaitFramesAfterLoad};
    auto* transitionManager = _UseTransitionManager ? Core::AGame::Service<IScreenTransitionManager>() : nullptr;
    if (transitionManager) {
        preset = transitionManager->PrepareTransition(CurrentScreenID(), _nextScreenName);
        _screenChangeController = transitionManager->GetCustomController(*this);
        if (_screenChangeController) return;
    }
    UseDefaultScreenChangeController(preset.WaitForUnloadBeforeLoad, preset.WaitFramesAfterLoad);
}

void ScreenManager::UseDefaultScreenChangeController(bool waitForUnloadBeforeLoad, int loadDelay) {
    if (!_defaultScreenChangeController) _defaultScreenChangeController = std::make_unique<DefaultScreenChangeController>(*this);
    _defaultScreenChangeController->WaitForUnloadBeforeLoad = waitForUnloadBeforeLoad;
    _defaultScreenChangeController->LoadDelay = loadDelay;
    _screenChangeController = _defaultScreenChangeController.get();
}

ScreenManager::ScreenPtr ScreenManager::GetScreenDetail(const std::string& screenName) {
    for (const ScreenPtr& screen : _screenDetails)
        if (screen->ScreenName == screenName) return screen;
    _screenDetails.push_back(std::make_shared<ScreenDetail>(screenName, ScreenPreloadType::UnloadOnExit));
    return _screenDetails.back();
}

// ---- Windows and the back key

void ScreenManager::OnWindowEvent(Window::WindowEventType eventType, Window::WindowDetail* windowDetail) {
    BaseScreenController* controller = ActiveSceneController();
    if (!controller) return;

    auto* listener = Cast<IWindowManagerUpdateCallback>(controller);
    if (listener) listener->OnWindowManagerUpdate(eventType, windowDetail);
    if (IsChanging()) return;  // the focus is updated at the end of the screen change

    // The active screen has the focus while no window is open. The event does not tell whether windows are open now: an earlier listener
    // may already have opened or closed another window.
    const bool affectsFocus = eventType == Window::WindowEventType::Opening || eventType == Window::WindowEventType::AllClosed;
    if (affectsFocus) controller->SetFocus(!HasOpenWindows());
}

void ScreenManager::OnViewOcclusionChange(bool occluded) {
    if (_occluded == occluded) return;
    _occluded = occluded;
    if (IsChanging()) return;  // the screen is updated at the end of the screen change
    if (BaseScreenController* controller = ActiveSceneController()) controller->SetOccluded(occluded);
}

void ScreenManager::OnFrame() {
    if (!Application::IsBackKeyReleased()) return;

    // Pass the back key to the screen if it has the focus, otherwise to the window that has the focus.
    BaseScreenController* screenController = ActiveSceneController();
    if (!screenController) return;
    if (screenController->HasFocus()) {
        screenController->HandleBackKeyPress();
        return;
    }

    if (!_windowManager) return;
    const auto focusedWindow = _windowManager->WindowDetailInFocus();
    if (!focusedWindow) return;
    if (auto* windowController = focusedWindow->WindowController()) windowController->HandleBackKeyPress();
}

// ---- Shutdown

void ScreenManager::UnloadManager(Callback<void()> onComplete) {
    ActiveScreen = nullptr;
    const std::vector<ScreenPtr> screens = std::exchange(_screenDetails, {});
    if (screens.empty()) {
        onComplete();
        return;
    }

    // Call onComplete when the last screen has been disposed of.
    const auto remainingScreens = std::make_shared<std::size_t>(screens.size());
    const auto onDisposed = [remainingScreens, onComplete](ScreenDetail& screen) {
        screen.Destroy();
        --*remainingScreens;
        if (*remainingScreens == 0) onComplete();
    };
    for (const ScreenPtr& screen : screens) {
        if (screen->ScreenController()) screen->ScreenController()->OnScreenWillDestroy();
        screen->DisposeScreen(*this, onDisposed, /*forceUnload=*/true);
    }
}

void ScreenManager::DestroyManager(Callback<void()> onComplete) {
    if (_windowManager) {
        _windowManager->WindowEventSignal().RemoveListener({this, &ScreenManager::OnWindowEvent});
        _windowManager->ViewOcclusionChangeSignal().RemoveListener({this, &ScreenManager::OnViewOcclusionChange});
    }
    _windowManager = nullptr;
    _preloaded = false;
    _nextScreenName.clear();

    _onScreenChangedSignal.RemoveAllListeners();
    _onPreloadCompleteSignal.RemoveAllListeners();
    _onScreenStartChangingSignal.RemoveAllListeners();

    UnloadManager(std::move(onComplete));
}

}  // namespace Orvik::View::Screen
