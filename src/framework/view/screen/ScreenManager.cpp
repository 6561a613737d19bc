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
    if (!Core::AGame::IsServiceRegisteredWith<ScreenManager>(Value(this))) {  // the loader may run this routine twice
        ApplyDestroyProtectionType();
        OnLoaded();
    }
    if (_PreloadTime == ScreensPreloadTime::InLoadingRoutine) co_await PreloadScreensInternal({});
}
float ScreenManager::GetLoadingProgress() const {
    return _PreloadTime == ScreensPreloadTime::InLoadingRoutine && PreloadUserTurnedOn() ? _preloadProgress : 1;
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

Routine ScreenManager::PreloadScreensInternal(Callback<void(bool)> onPreloadResult) {
    co_await Core::WaitForService<Window::WindowManager>();
    if (!PreloadUserTurnedOn() || _preloaded) {
        _preloadProgress = 1;
        onPreloadResult(false);
        co_return;
    }
    for (const auto& [id, preloadType] : _ScreenPreloadSetting) {
        const ScreenPtr screen = GetScreenDetail(id);
        screen->PreloadSetting = preloadType;
        if (preloadType == ScreenPreloadType::Preload) screen->PreloadScene(*this);
    }

    bool isAllLoaded = _ScreenPreloadSetting.empty();
    while (!isAllLoaded) {
        float sum = 0;
        isAllLoaded = true;
        for (const ScreenPtr& screen : _screenDetails) {
            sum += screen->LoadProgress();
            isAllLoaded = screen->PreloadSetting != ScreenPreloadType::Preload || screen->IsLoaded() || screen->LoadError();
            if (!isAllLoaded) break;
        }
        _preloadProgress = sum / static_cast<float>(_ScreenPreloadSetting.size());
        co_await NextFrame();
    }
    FinishPreloading();
    onPreloadResult(true);
}

// ---- Changing

bool ScreenManager::ChangeScreen(const std::string& sceneName, ScreenParams parameters) {
    if (sceneName.empty() || _changingState) return false;
    _changingState = true;
    StartRoutine(ChangeScreenRoutine(sceneName, std::move(parameters)));
    return true;
}

Routine ScreenManager::ChangeScreenRoutine(std::string sceneName, ScreenParams parameters) {
    _nextScreenName = sceneName;
    bool isLoaded = false;
    try {
        co_await RunChange(sceneName, std::move(parameters));
        isLoaded = _screenChangeController->LoadedOk();
    } catch (const std::exception& error) {  // thrown by a hook of a screen; must not block the next change
        Log::Exception(error, this);
        if (_screenChangeController) _screenChangeController->Revert();
    }
    // Windows do not change the screen's focus and occlusion while _changingState is set, so both are updated here.
    if (BaseScreenController* controller = ActiveSceneController()) {
        if (isLoaded) TryOrLog([&] { controller->OnScreenOpened(); }, controller);
        controller->SetFocus(!HasOpenWindows());
        controller->SetOccluded(_occluded);
    }
    _nextScreenName.clear();
    _changingState = false;
    if (AScreenChangeController* controller = std::exchange(_screenChangeController, nullptr)) controller->Clear();
    if (isLoaded) _onScreenChangedSignal.Dispatch(sceneName);
}

Routine ScreenManager::RunChange(const std::string& sceneName, ScreenParams parameters) {
    _onScreenWillChangeSignal.Dispatch();
    if (!_preloaded && _PreloadTime == ScreensPreloadTime::OnFirstScreenChange) co_await PreloadScreensInternal({});
    ChooseController();
    co_await _screenChangeController->Run(sceneName, std::move(parameters));
}

void ScreenManager::ChooseController() {
    auto* transitions = _UseTransitionManager ? Core::AGame::Service<IScreenTransitionManager>() : nullptr;
    if (!transitions) return UseDefaultScreenChangeController(false, _DefaultWaitFramesAfterLoad);
    const IScreenTransitionManager::Preset preset = transitions->PrepareTransition(CurrentScreenID(), _nextScreenName);
    _screenChangeController = transitions->GetCustomController(*this);
    if (!_screenChangeController) UseDefaultScreenChangeController(preset.WaitForUnloadBeforeLoad, preset.WaitFramesAfterLoad);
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
    if (auto* listener = Cast<IWindowManagerUpdateCallback>(static_cast<Object*>(controller)))
        listener->OnWindowManagerUpdate(eventType, windowDetail);
    if (_changingState) return;
    if (eventType == Window::WindowEventType::Opening || eventType == Window::WindowEventType::AllClosed)
        controller->SetFocus(!HasOpenWindows());  // eventType may be outdated if an earlier listener has opened or closed a window
}

void ScreenManager::OnViewOcclusionChange(bool occluded) {
    if (_occluded == occluded) return;
    _occluded = occluded;
    if (_changingState) return;
    if (BaseScreenController* controller = ActiveSceneController()) controller->SetOccluded(occluded);
}

void ScreenManager::OnFrame() {
    if (!Application::IsBackKeyReleased()) return;
    BaseScreenController* controller = ActiveSceneController();
    if (!controller) return;
    if (controller->HasFocus()) return controller->HandleBackKeyPress();
    const auto window = _windowManager ? _windowManager->WindowDetailInFocus() : nullptr;
    if (window && window->WindowController()) window->WindowController()->HandleBackKeyPress();
}

// ---- Shutdown

void ScreenManager::UnloadManager(Callback<void()> onComplete) {
    ActiveScreen = nullptr;
    const std::vector<ScreenPtr> screens = std::exchange(_screenDetails, {});
    const auto remaining = std::make_shared<std::size_t>(screens.size() + 1);
    const auto onDisposed = [remaining, onComplete](ScreenDetail& screen) {
        screen.Destroy();
        if (--*remaining == 0) onComplete();
    };
    for (const ScreenPtr& screen : screens) {
        if (screen->ScreenController()) screen->ScreenController()->OnScreenWillDestroy();
        screen->DisposeScreen(*this, onDisposed, true);
    }
    if (--*remaining == 0) onComplete();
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
