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

// The record of one screen, named after its scene: loads it, sets it up, keeps or unloads it. A load that is asked for while the scene
// still unloads waits for that.
class ScreenDetail : public Engine::Living, public std::enable_shared_from_this<ScreenDetail> {
public:
    static constexpr std::string_view ScreenControllerSceneObjName = "ScreenController";
    enum class ReloadMode : int {
        UnloadFullyBeforeLoad = 0,
        UnloadAsyncAndLoadWaitForBoth = 1,
        LoadThenUnloadAsync = 2,  // these two keep the old scene if the new one cannot be loaded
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

    bool LoadScreen(ScreenManager& manager, bool hideLoadedScreen);  // true: it is loaded already
    void PreloadScene(ScreenManager& manager) { LoadScreen(manager, true); }
    void DisposeScreen(ScreenManager& manager, DisposedCallback callback, bool forceUnload = false);  // unloads it, or only switches it off
    Engine::Routine WaitForScreenDispose(ScreenManager& manager, bool forceUnload = false);
    bool IsGoingToBeUnloaded(const ScreenManager& manager) const;
    Engine::Routine ReloadScene(ReloadMode mode);
    bool SetAsActiveScreen();
    void Destroy() { _onScreenLoadResultSignal.RemoveAllListeners(); }

private:
    Engine::Routine LoadRoutine(bool hideLoadedScreen);
    Engine::Routine OrUnload(Engine::Routine loading);
    Engine::Routine DoLoadScreen(bool hideLoadedScreen);
    Engine::Routine SetupScreen(bool hideLoadedScreen);
    Engine::Routine DoUnloadScene(DisposedCallback callback);
    Engine::Operation BeginUnload();
    void Fail();
    void FailToLoad();

    Engine::Ref<Engine::Scene> _loadedScene;
    Engine::Ref<BaseScreenController> _screenController;
    Engine::Operation _loadOperation, _unloadOperation;
    bool _isLoaded = false, _isLoading = false, _isUnloading = false, _loadError = false, _isLoadOperationFinished = false;
    float _sceneSetupProgress = 0;
    Engine::Signal<ScreenDetail&> _onScreenLoadResultSignal;
};

class IAdditionalSceneLoader {  // on a root object of a screen's scene: brings more into it before it is set up
public:
    virtual ~IAdditionalSceneLoader() = default;
    virtual Engine::Routine LoadAdditionalScenes(Engine::Ref<Engine::Scene> destinationScene) = 0;
};

class AdditionalScenesLoader : public Engine::Component, public virtual IAdditionalSceneLoader {  // further scenes, merged into it
public:
    static void Describe(Engine::TypeBuilder<AdditionalScenesLoader>& type);
    Engine::Routine LoadAdditionalScenes(Engine::Ref<Engine::Scene> destinationScene) override;

private:
    bool DestroySceneObjectWhenDone = false;
    std::vector<std::string> AdditionalScenes;
};

}  // namespace Orvik::View::Screen
