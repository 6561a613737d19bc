#pragma once
#include <memory>

#include "framework/core/ServiceBases.h"
#include "framework/view/screen/ScreenChangeController.h"

namespace Orvik::View::Screen {

enum class ScreensPreloadTime : int { Disabled = 0, OnAwake = 1, OnStart = 2, OnFirstScreenChange = 3, Manual = 4, InLoadingRoutine = 5 };
inline std::array<Engine::EnumName, 6> EnumNames(ScreensPreloadTime) {
    return {{{"Disabled", 0}, {"OnAwake", 1}, {"OnStart", 2}, {"OnFirstScreenChange", 3}, {"Manual", 4}, {"InLoadingRoutine", 5}}};
}

struct ScreenPreloadSettings {
    static void Describe(Engine::TypeBuilder<ScreenPreloadSettings>& type);
    std::string ID;
    ScreenPreloadType PreloadType = ScreenPreloadType::UnloadOnExit;
};

struct ScreenChangingData {
    // OldScreenName is empty if there was no old screen, if it is already closed, or if the active screen was reloaded.
    std::string NewScreenName, OldScreenName;
};

// Chooses the transition for each screen change if ScreenManager::_UseTransitionManager is true.
class IScreenTransitionManager {
public:
    virtual ~IScreenTransitionManager() = default;
    struct Preset {
        bool WaitForUnloadBeforeLoad = false;
        int WaitFramesAfterLoad = 0;
    };
    virtual Preset PrepareTransition(const std::string& oldScreen, const std::string& newScreen) = 0;
    virtual AScreenChangeController* GetCustomController(class ScreenManager& manager) = 0;  // null for a change without transition
};

// Loads, shows and unloads the screens of the game. Each screen is a scene. Windows appear above the active screen.
//
//     AGame::Service<ScreenManager>()->ChangeScreen("Outfits");
//
// During a screen change, ChangeScreen() returns false. If the new screen cannot be loaded, the change ends, and another change can be
// started.
class ScreenManager : public Core::ABaseServiceManager<ScreenManager>, public virtual Core::IHasLoadingRoutine {
public:
    using ScreenPtr = std::shared_ptr<ScreenDetail>;
    static void Describe(Engine::TypeBuilder<ScreenManager>& type);

    bool ChangeScreen(const std::string& sceneName, ScreenParams parameters = {});
    std::string CurrentScreenID() const { return ActiveScreen ? ActiveScreen->ScreenName : std::string(); }
    BaseScreenController* ActiveSceneController() const { return ActiveScreen ? ActiveScreen->ScreenController() : nullptr; }
    ScreenPtr ActiveScreen;  // call ChangeScreen() to change it

    bool Preloaded() const { return _preloaded; }
    ScreensPreloadTime PreloadTime() const { return _PreloadTime; }
    Engine::LoadingPriority DefaultLoadThreadPriority() const { return _DefaultLoadThreadPriority; }
    Window::WindowManager* WindowManager() const { return _windowManager.Get(); }
    const std::string& NextScreenName() const { return _nextScreenName; }
    bool IsChanging() const { return _changingState; }
    static bool PreloadUserTurnedOn();  // false if preloading has been turned off on this device
    static void SetPreloadUserTurnedOn(bool on);

    Engine::Routine LoadingRoutine() override;
    float GetLoadingProgress() const override;
    void PreloadScreens(Engine::Callback<void(bool)> onPreloadResult);
    void UnloadManager(Engine::Callback<void()> onComplete);
    void DestroyManager(Engine::Callback<void()> onComplete);

    ScreenPtr GetScreenDetail(const std::string& screenName);
    void DispatchScreenStartChangingSignal(const ScreenChangingData& data) { _onScreenStartChangingSignal.Dispatch(data); }
    void DispatchNewScreenShownSignal(ScreenDetail& screen) { _onNewScreenShownSignal.Dispatch(screen); }
    void DispatchOldScreenHiddenSignal(ScreenDetail& screen) { _onOldScreenHiddenSignal.Dispatch(screen); }

    Engine::Signal<>& OnScreenWillChangeSignal() { return _onScreenWillChangeSignal; }
    Engine::Signal<const ScreenChangingData&>& OnScreenStartChangingSignal() { return _onScreenStartChangingSignal; }
    Engine::Signal<ScreenDetail&>& OnNewScreenShownSignal() { return _onNewScreenShownSignal; }
    Engine::Signal<ScreenDetail&>& OnOldScreenHiddenSignal() { return _onOldScreenHiddenSignal; }
    Engine::Signal<const std::string&>& OnScreenChangedSignal() { return _onScreenChangedSignal; }
    Engine::Signal<>& OnPreloadCompleteSignal() { return _onPreloadCompleteSignal; }

protected:
    bool ApplyDestroyProtectionInAwake() const override { return false; }
    void OnWake() override;
    void OnStart() override;
    void OnFrame() override;

private:
    Engine::Routine PreloadScreensInternal(Engine::Callback<void(bool)> onPreloadResult);
    Engine::Routine ChangeScreenRoutine(std::string sceneName, ScreenParams parameters);
    Engine::Routine RunScreenChangeController(const std::string& sceneName, ScreenParams parameters);
    void SelectScreenChangeController();
    void UpdateActiveScreen(bool isNewlyOpened);
    void FinishScreenChange();
    void UseDefaultScreenChangeController(bool waitForUnloadBeforeLoad, int loadDelay);
    void StartPreloading();
    bool UpdatePreloadProgress();
    void FinishPreloading();
    bool HasOpenWindows() const { return _windowManager && !_windowManager->OpenedWindows().empty(); }
    void OnWindowManagerReady(Engine::Ref<Window::WindowManager> windows);
    void OnWindowEvent(Window::WindowEventType eventType, Window::WindowDetail* windowDetail);
    void OnViewOcclusionChange(bool occluded);

    bool _UseTransitionManager = true;
    Engine::LoadingPriority _DefaultLoadThreadPriority = Engine::LoadingPriority::High;
    ScreensPreloadTime _PreloadTime = ScreensPreloadTime::OnFirstScreenChange;
    int _DefaultWaitFramesAfterLoad = 2;
    std::vector<ScreenPreloadSettings> _ScreenPreloadSetting;

    Engine::Ref<Window::WindowManager> _windowManager;
    std::string _nextScreenName;
    std::unique_ptr<DefaultScreenChangeController> _defaultScreenChangeController;
    AScreenChangeController* _screenChangeController = nullptr;
    std::vector<ScreenPtr> _screenDetails;
    float _preloadProgress = 0;
    bool _occluded = false, _changingState = false, _preloaded = false;

    Engine::Signal<> _onScreenWillChangeSignal, _onPreloadCompleteSignal;
    Engine::Signal<const ScreenChangingData&> _onScreenStartChangingSignal;
    Engine::Signal<ScreenDetail&> _onNewScreenShownSignal, _onOldScreenHiddenSignal;
    Engine::Signal<const std::string&> _onScreenChangedSignal;
};

}  // namespace Orvik::View::Screen
