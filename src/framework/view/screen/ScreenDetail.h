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

enum class ScreenPreloadType : int {
    UnloadOnExit = 0,      // loaded when entered, unloaded when left
    Preload = 1,           // loaded ahead and hidden, kept when left
    StoreOnFirstLoad = 2,  // loaded when first entered, kept when left
};
inline std::array<Engine::EnumName, 3> EnumNames(ScreenPreloadType) {
    return {{{"UnloadOnExit", 0}, {"Preload", 1}, {"StoreOnFirstLoad", 2}}};
}

// Loads, sets up and unloads the scene of one screen, and knows its state. The screen has the name of the scene. If a load is requested
// while the scene is still being unloaded, it starts afterwards.
class ScreenDetail : public Engine::RefTarget, public std::enable_shared_from_this<ScreenDetail> {
public:
    static constexpr std::string_view ScreenControllerSceneObjName = "ScreenController";
    enum class ReloadMode : int {
        UnloadFullyBeforeLoad = 0,
        UnloadAsyncAndLoadWaitForBoth = 1,
        LoadThenUnloadAsync = 2,  // this mode and the next keep the old scene if the new one cannot be loaded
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

    bool LoadScreen(ScreenManager& manager, bool hideLoadedScreen);  // returns true if it is already loaded
    void PreloadScene(ScreenManager& manager) { LoadScreen(manager, true); }
    // Deactivates the screen and unloads it if forceUnload is set or IsGoingToBeUnloaded().
    void DisposeScreen(ScreenManager& manager, DisposedCallback callback, bool forceUnload = false);
    Engine::Routine WaitForScreenDispose(ScreenManager& manager, bool forceUnload = false);
    bool IsGoingToBeUnloaded(const ScreenManager& manager) const;
    Engine::Routine ReloadScene(ReloadMode mode);
    bool SetAsActiveScreen();
    void Destroy() { _onScreenLoadResultSignal.RemoveAllListeners(); }

private:
    Engine::Routine LoadRoutine(bool hideLoadedScreen);
    Engine::Routine UnloadOnError(Engine::Routine loading);
    Engine::Routine DoLoadScreen(bool hideLoadedScreen);
    Engine::Routine SetupScreen(bool hideLoadedScreen);
    Engine::Routine DoUnloadScene(DisposedCallback callback);
    Engine::Operation BeginUnload();
    void FailLoading();
    void SetLoadError();

    Engine::Ref<Engine::Scene> _loadedScene;
    Engine::Ref<BaseScreenController> _screenController;
    Engine::Operation _loadOperation, _unloadOperation;
    bool _isLoaded = false, _isLoading = false, _isUnloading = false, _loadError = false, _isLoadOperationFinished = false;
    float _sceneSetupProgress = 0;
    Engine::Signal<ScreenDetail&> _onScreenLoadResultSignal;
};

class IAdditionalSceneLoader {  // implemented by components on root objects of a screen's scene; adds content before the screen is set up
public:
    virtual ~IAdditionalSceneLoader() = default;
    virtual Engine::Routine LoadAdditionalScenes(Engine::Ref<Engine::Scene> destinationScene) = 0;
};

class AdditionalScenesLoader : public Engine::Component, public virtual IAdditionalSceneLoader {  // merges other scenes into the screen's
public:
    static void Describe(Engine::TypeBuilder<AdditionalScenesLoader>& type);
    Engine::Routine LoadAdditionalScenes(Engine::Ref<Engine::Scene> destinationScene) override;

private:
    bool DestroySceneObjectWhenDone = false;
    std::vector<std::string> AdditionalScenes;
};

}  // namespace Orvik::View::Screen
