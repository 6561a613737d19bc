#include "framework/view/screen/ScreenDetail.h"

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/platform/Application.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/screen/ScreenRoots.h"

using namespace Engine;

namespace Orvik::View::Screen {

BaseScreenController* ScreenDetail::ScreenController() const { return _screenController.Get(); }

static bool IsRunning(const Operation& operation) { return operation && !operation.IsDone(); }

float ScreenDetail::LoadProgress() const {
    if (_isLoaded) return 1;
    float sceneProgress = _isLoadOperationFinished ? 1 : 0;
    if (_loadOperation) sceneProgress = _loadOperation.Progress();
    return (sceneProgress + _sceneSetupProgress) * 0.5f;  // half for loading the scene, half for setting it up
}
float ScreenDetail::UnloadProgress() const {
    if (_unloadOperation) return _unloadOperation.Progress();
    return _isLoaded ? 0 : 1;
}

bool ScreenDetail::IsGoingToBeUnloaded(const ScreenManager& manager) const {
    return PreloadSetting == ScreenPreloadType::UnloadOnExit || manager.PreloadTime() == ScreensPreloadTime::Disabled ||
           !ScreenManager::PreloadUserTurnedOn();
}

bool ScreenDetail::SetAsActiveScreen() { return _loadedScene && Scenes::SetActive(_loadedScene); }

// ---- Loading

bool ScreenDetail::LoadScreen(ScreenManager& manager, bool hideLoadedScreen) {
    const bool canStartLoading = !_isLoaded && !_isLoading && !_loadedScene;
    if (canStartLoading) manager.StartRoutine(LoadRoutine(hideLoadedScreen));
    return _isLoaded;
}

Routine ScreenDetail::LoadRoutine(bool hideLoadedScreen) {
    const std::shared_ptr<ScreenDetail> keepAlive = shared_from_this();
    co_await RunAndUnloadOnError(DoLoadScreen(hideLoadedScreen));
    _isLoaded = bool(_loadedScene);
    Application::SkipWaitForNextFrame();  // the routines that wait for this screen continue in the next frame, so let it start at once
    _onScreenLoadResultSignal.Dispatch(*this);
}

// Awaits a routine that loads or sets up the screen. If the routine throws, logs the error and unloads the scene.
Routine ScreenDetail::RunAndUnloadOnError(Routine loading) {
    bool hasFailed = false;
    try {
        co_await std::move(loading);
    } catch (const std::exception& error) {
        hasFailed = true;
        Log::Exception(error, _screenController);
    }
    if (!hasFailed) co_return;

    // Call FailLoading() now: other routines wait until the screen is either loaded or marked as failed.
    const Operation unloading = BeginUnload();
    FailLoading();
    while (IsRunning(unloading)) co_await NextFrame();
    FinishUnload();
}

void ScreenDetail::FailLoading() {
    _loadedScene = nullptr;
    _isLoaded = false;
    SetLoadError();
}
void ScreenDetail::SetLoadError() {
    _loadOperation = {};
    _isLoading = false;
    _loadError = true;
    Log::Error("The screen '" + ScreenName + "' cannot be loaded.");
}

static Ref<Scene> FindLoadedScene(std::string_view name, Ref<Scene> ignoredScene = {}) {
    for (Scene* scene : Scenes::Loaded())
        if (scene->Name() == name && Ref(scene) != ignoredScene) return scene;
    return {};
}

static Routine RunAdditionalSceneLoaders(Ref<Scene> scene) {
    // A loader may destroy root objects. The references to destroyed objects become null.
    const std::vector<SceneObject*> roots = scene->Roots();
    const std::vector<Ref<SceneObject>> rootReferences(roots.begin(), roots.end());
    for (const Ref<SceneObject>& root : rootReferences) {
        auto* loader = root ? root->Get<IAdditionalSceneLoader>() : nullptr;
        if (loader) co_await loader->LoadAdditionalScenes(scene);
    }
}

Routine ScreenDetail::DoLoadScreen(bool hideLoadedScreen) {
    _loadError = false;
    _isLoading = true;
    while (_isUnloading) co_await NextFrame();

    co_await LoadSceneAndAdditionalScenes();
    if (_loadedScene)
        co_await SetupScreen(hideLoadedScreen);
    else
        FailLoading();
}

// Sets _loadedScene. The result is null if the scene cannot be loaded, or if the scene has been unloaded again in the meantime.
Routine ScreenDetail::LoadSceneAndAdditionalScenes() {
    _loadOperation = Scenes::Load(ScreenName);
    while (IsRunning(_loadOperation)) {
        Application::SkipWaitForNextFrame();  // the next frame loads the next part of the scene, so let it start at once
        co_await NextFrame();
    }
    _loadedScene = _loadOperation ? FindLoadedScene(ScreenName) : nullptr;
    if (!_loadedScene) co_return;

    co_await RunAdditionalSceneLoaders(_loadedScene);
    _loadOperation = {};
    _isLoadOperationFinished = true;
}

// Root views with the link type Manual do not link themselves to the screen controller when they wake.
template <class RootView> static void LinkIfManual(const SceneObject& root) {
    auto* view = root.Get<RootView>();
    if (view && view->LinkType() == ViewBehaviourLinkType::Manual) view->FindAndLinkToScreenController();
}

static void LinkRootViews(const Scene& scene) {
    for (SceneObject* root : scene.Roots()) {
        LinkIfManual<Behaviour::ScreenRootBehaviour>(*root);
        LinkIfManual<Behaviour::ScreenRootParentBehaviour>(*root);
    }
}

static Ref<BaseScreenController> FindScreenController(const Scene& scene) {
    for (SceneObject* root : scene.Roots())
        if (auto* controller = root->Get<BaseScreenController>()) return controller;
    return nullptr;
}

static BaseScreenController& AddDefaultScreenController(const Ref<Scene>& scene) {
    SceneObject& controllerObject = SceneObject::Make(std::string(ScreenDetail::ScreenControllerSceneObjName));
    Scenes::Move(controllerObject, scene);
    return controllerObject.Add<BaseScreenController>();
}

Routine ScreenDetail::SetupScreen(bool hideLoadedScreen) {
    _screenController = FindScreenController(*_loadedScene);
    constexpr float ProgressBeforeInitialization = 0.4f;
    _sceneSetupProgress = ProgressBeforeInitialization;

    // A scene without a screen controller gets a default one, which has nothing to initialize.
    if (!_screenController) {
        _screenController = &AddDefaultScreenController(_loadedScene);
        _sceneSetupProgress = 1;
        co_await NextFrame();
    }

    LinkRootViews(*_loadedScene);
    _isLoading = false;
    if (hideLoadedScreen || _screenController->HidesOnLoad()) _screenController->HideScreenAfterLoad();
    co_await _screenController->InitializeScreen();
    _sceneSetupProgress = 1;
}

// ---- Leaving

void ScreenDetail::DisposeScreen(ScreenManager& manager, DisposedCallback onDisposed, bool forceUnload) {
    if (!_isLoaded) {
        onDisposed(*this);
        return;
    }
    if (_screenController) _screenController->SetActive(false);

    const bool mustUnload = forceUnload || IsGoingToBeUnloaded(manager);
    if (mustUnload)
        manager.StartRoutine(DoUnloadScene(std::move(onDisposed)));
    else
        onDisposed(*this);  // the inactive screen stays loaded, so that it can be opened again quickly
}

Routine ScreenDetail::WaitForScreenDispose(ScreenManager& manager, bool forceUnload) {
    if (!_isLoaded) co_return;
    if (_screenController) _screenController->SetActive(false);
    if (forceUnload || IsGoingToBeUnloaded(manager)) co_await DoUnloadScene({});
}

Operation ScreenDetail::BeginUnload() {
    _isUnloading = true;
    _unloadOperation = Scenes::Unload(_loadedScene);
    _loadedScene = nullptr;
    _isLoaded = false;
    _screenController = nullptr;
    _sceneSetupProgress = 0;
    return _unloadOperation;
}
void ScreenDetail::FinishUnload() {
    _unloadOperation = {};
    _isUnloading = false;
}

Routine ScreenDetail::DoUnloadScene(DisposedCallback onDisposed) {
    const std::shared_ptr<ScreenDetail> keepAlive = shared_from_this();
    while (_isLoading) co_await NextFrame();
    if (!_isUnloading && _loadedScene) {
        const Operation unloading = BeginUnload();
        while (IsRunning(unloading)) co_await NextFrame();
        FinishUnload();
    }
    onDisposed(*this);
}

// ---- Reloading

Routine ScreenDetail::ReloadScene(ReloadMode mode) {
    const bool canReload = _loadedScene && !_isLoading && !_isUnloading;
    if (!canReload) co_return;

    const Ref<Scene> oldScene = _loadedScene;
    const bool shouldLoadFirst = mode == ReloadMode::LoadThenUnloadAsync || mode == ReloadMode::LoadThenWaitForUnloadAsync;
    const bool shouldWaitForUnload = mode == ReloadMode::UnloadFullyBeforeLoad || mode == ReloadMode::LoadThenWaitForUnloadAsync;
    if (shouldLoadFirst) {
        co_await LoadThenUnload(oldScene, shouldWaitForUnload);
        if (_loadError) co_return;  // the old scene stays loaded
    } else {
        co_await UnloadThenLoad(shouldWaitForUnload);
    }

    // Set up the new scene, or report an error if the scene could not be loaded again.
    _loadOperation = {};
    FinishUnload();
    _loadedScene = FindLoadedScene(ScreenName, /*ignoredScene=*/oldScene);
    if (!_loadedScene) {
        FailLoading();
        co_return;
    }
    co_await RunAndUnloadOnError(SetupScreen(/*hideLoadedScreen=*/false));
    _isLoaded = bool(_loadedScene);
    _onScreenLoadResultSignal.Dispatch(*this);
}

// Unloads the old scene and loads the scene again, either one after the other or both at the same time.
Routine ScreenDetail::UnloadThenLoad(bool waitForUnload) {
    const Operation unloading = BeginUnload();
    if (waitForUnload) {
        while (IsRunning(unloading)) co_await NextFrame();
    }

    BeginLoad();
    while (IsRunning(_loadOperation) || IsRunning(unloading)) co_await NextFrame();
}

// Loads the scene a second time, then unloads the old scene. If loading fails, the old scene stays loaded and LoadError() is true.
Routine ScreenDetail::LoadThenUnload(Ref<Scene> oldScene, bool waitForUnload) {
    BeginLoad();
    while (IsRunning(_loadOperation)) co_await NextFrame();
    if (!FindLoadedScene(ScreenName, /*ignoredScene=*/oldScene)) {
        SetLoadError();
        co_return;
    }

    const Operation unloading = BeginUnload();  // unloads the old scene, because _loadedScene still refers to it
    if (waitForUnload) {
        while (IsRunning(unloading)) co_await NextFrame();
    }
}

void ScreenDetail::BeginLoad() {
    _loadError = false;
    _isLoading = true;
    _loadOperation = Scenes::Load(ScreenName);
}

// ---- AdditionalScenesLoader

void AdditionalScenesLoader::Describe(TypeBuilder<AdditionalScenesLoader>& type) {
    type.Base<Component>()
        .Field<&AdditionalScenesLoader::DestroySceneObjectWhenDone>("DestroySceneObjectWhenDone")
        .Field<&AdditionalScenesLoader::AdditionalScenes>("AdditionalScenes");
}

std::vector<AdditionalScenesLoader::SceneLoad> AdditionalScenesLoader::StartLoading() const {
    std::vector<SceneLoad> loads;
    for (const std::string& name : AdditionalScenes) {
        if (const Operation operation = Scenes::Load(name))
            loads.push_back({name, operation});
        else
            Log::Error("The additional scene '" + name + "' cannot be loaded.", this);
    }
    return loads;
}

// Merges a loaded scene into the destination. The scene may contain further loaders, whose routines are added to nestedLoads.
static void MergeScene(const std::string& name, Ref<Scene> destinationScene, std::vector<Routine>& nestedLoads) {
    const Ref<Scene> scene = Scenes::Find(Text::FileName(name));
    if (!scene) return;
    for (SceneObject* root : scene->Roots()) {
        auto* loader = root->Get<IAdditionalSceneLoader>();
        if (loader) nestedLoads.push_back(loader->LoadAdditionalScenes(destinationScene));
    }
    Scenes::Merge(scene, destinationScene);
}

Routine AdditionalScenesLoader::LoadAdditionalScenes(Ref<Scene> destinationScene) {
    std::vector<SceneLoad> loads = StartLoading();
    std::vector<Routine> nestedLoads;  // routines of the loaders that the additional scenes contain

    const auto mergeIfLoaded = [&](const SceneLoad& load) {
        if (!load.Operation.IsDone()) return false;
        MergeScene(load.SceneName, destinationScene, nestedLoads);
        return true;
    };
    const auto continueAndCheckEnd = [](Routine& nestedLoad) { return !nestedLoad.Step(); };

    // Continue all loads once per frame, and remove those that have finished.
    while (true) {
        std::erase_if(loads, mergeIfLoaded);
        std::erase_if(nestedLoads, continueAndCheckEnd);
        if (loads.empty() && nestedLoads.empty()) break;
        co_await NextFrame();
    }

    if (DestroySceneObjectWhenDone)
        Destroy(&GetSceneObject());
    else
        Destroy(this);
}

}  // namespace Orvik::View::Screen
