#pragma once
#include <memory>
#include <string>

#include "engine/core/Promise.h"
#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "engine/scene/Scene.h"

namespace Orvik::View::Screen {
class BaseScreenController;
class ScreenManager;

// If preloading is turned off, all screens are treated as UnloadOnExit.
enum class ScreenPreloadType : int {
    UnloadOnExit = 0,      // loaded when the screen is opened, unloaded when the screen is closed
    Preload = 1,           // loaded in advance, stays loaded when the screen is closed
    StoreOnFirstLoad = 2,  // loaded when the screen is opened for the first time, stays loaded when the screen is closed
};
inline std::array<Engine::EnumName, 3> EnumNames(ScreenPreloadType) {
    return {{{"UnloadOnExit", 0}, {"Preload", 1}, {"StoreOnFirstLoad", 2}}};
}

// Loads, sets up and unloads the scene of one screen, and stores the state of the screen. The screen and its scene have the same name. If
// LoadScreen() is called while the scene is being unloaded, loading starts afterwards.
class ScreenDetail : public Engine::RefTarget, public std::enable_shared_from_this<ScreenDetail> {
public:
    static constexpr std::string_view ScreenControllerSceneObjName = "ScreenController";
    // The two modes that begin with "Load" keep the old scene if the new one cannot be loaded.
    enum class ReloadMode : int {
        UnloadFullyBeforeLoad = 0,
        UnloadAsyncAndLoadWaitForBoth = 1,
        LoadThenUnloadAsync = 2,
        LoadThenWaitForUnloadAsync = 3,
    };
    using DisposedCallback = Engine::Callback<void(ScreenDetail&)>;

    ScreenDetail(std::string screenName, ScreenPreloadType preloadSetting)
        : ScreenName(std::move(screenName)), PreloadSetting(preloadSetting) {}
    ScreenDetail(std::string screenName, ScreenPreloadType preloadSetting, Engine::LoadingPriority priority)
        : ScreenName(std::move(screenName)), PreloadSetting(preloadSetting), ChangeLoadPriority(true), LoadThreadPriority(priority) {}

    std::string ScreenName;
    ScreenPreloadType PreloadSetting;
    bool ChangeLoadPriority = false;
    Engine::LoadingPriority LoadThreadPriority = Engine::LoadingPriority::Normal;

    bool IsLoaded() const { return _isLoaded; }
    bool IsLoading() const { return _isLoading; }
    bool IsUnloading() const { return _isUnloading; }
    bool LoadError() const { return _loadError; }
    float LoadProgress() const;
    float UnloadProgress() const;
    Engine::Ref<Engine::Scene> LoadedScene() const { return _loadedScene; }
    BaseScreenController* ScreenController() const;
    Engine::Signal<ScreenDetail&>& OnScreenLoadResultSignal() { return _onScreenLoadResultSignal; }

    bool LoadScreen(ScreenManager& manager, bool hideLoadedScreen);  // returns true if the screen is already loaded
    void PreloadScene(ScreenManager& manager) { LoadScreen(manager, /*hideLoadedScreen=*/true); }
    // Deactivates the screen. Also unloads it if forceUnload or IsGoingToBeUnloaded() is true.
    void DisposeScreen(ScreenManager& manager, DisposedCallback onDisposed, bool forceUnload = false);
    Engine::Routine WaitForScreenDispose(ScreenManager& manager, bool forceUnload = false);
    bool IsGoingToBeUnloaded(const ScreenManager& manager) const;
    Engine::Routine ReloadScene(ReloadMode mode);
    bool SetAsActiveScreen();
    void Destroy() { _onScreenLoadResultSignal.RemoveAllListeners(); }

private:
    Engine::Routine LoadRoutine(bool hideLoadedScreen);
    Engine::Routine RunAndUnloadOnError(Engine::Routine loading);
    Engine::Routine DoLoadScreen(bool hideLoadedScreen);
    Engine::Routine LoadSceneAndAdditionalScenes();
    Engine::Routine SetupScreen(bool hideLoadedScreen);
    Engine::Routine DoUnloadScene(DisposedCallback onDisposed);
    void BeginLoad();
    Engine::Routine UnloadThenLoad(bool waitForUnload);
    Engine::Routine LoadThenUnload(Engine::Ref<Engine::Scene> oldScene, bool waitForUnload);
    Engine::Operation BeginUnload();
    void FinishUnload();
    void FailLoading();
    void SetLoadError();

    Engine::Ref<Engine::Scene> _loadedScene;
    Engine::Ref<BaseScreenController> _screenController;
    Engine::Operation _loadOperation, _unloadOperation;
    bool _isLoaded = false, _isLoading = false, _isUnloading = false, _loadError = false, _isLoadOperationFinished = false;
    float _sceneSetupProgress = 0;
    Engine::Signal<ScreenDetail&> _onScreenLoadResultSignal;
};

// Adds further objects to the scene of a screen, before the screen is set up. Implementations are components on root objects of the scene.
// The loaders are not called again when ScreenDetail::ReloadScene() loads the scene again.
class IAdditionalSceneLoader {
public:
    virtual ~IAdditionalSceneLoader() = default;
    virtual Engine::Routine LoadAdditionalScenes(Engine::Ref<Engine::Scene> destinationScene) = 0;
};

// Loads other scenes and merges them into the scene of the screen. Then destroys itself, or its whole scene object if
// DestroySceneObjectWhenDone is true.
class AdditionalScenesLoader : public Engine::Component, public virtual IAdditionalSceneLoader {
public:
    static void Describe(Engine::TypeBuilder<AdditionalScenesLoader>& type);
    Engine::Routine LoadAdditionalScenes(Engine::Ref<Engine::Scene> destinationScene) override;

private:
    struct SceneLoad {
        std::string SceneName;
        Engine::Operation Operation;
    };
    std::vector<SceneLoad> StartLoading() const;

    bool DestroySceneObjectWhenDone = false;
    std::vector<std::string> AdditionalScenes;
};

}  // namespace Orvik::View::Screen
