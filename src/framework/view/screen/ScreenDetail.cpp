#include "framework/view/screen/ScreenDetail.h"

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/platform/Application.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/screen/ScreenRoots.h"

using namespace Engine;

namespace Orvik::View::Screen {

BaseScreenController* ScreenDetail::ScreenController() const { return _screenController.Get(); }

float ScreenDetail::LoadProgress() const {
    if (_isLoaded) return 1;
    float sceneProgress = _isLoadOperationFinished ? 1 : 0;
    if (_loadOperation) sceneProgress = _loadOperation.Progress();
    return (sceneProgress + _sceneSetupProgress) * 0.5f;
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
    if (!_isLoaded && !_isLoading && !_loadedScene) manager.StartRoutine(LoadRoutine(hideLoadedScreen));
    return _isLoaded;
}

Routine ScreenDetail::LoadRoutine(bool hideLoadedScreen) {
    const std::shared_ptr<ScreenDetail> self = shared_from_this();
    co_await UnloadOnError(DoLoadScreen(hideLoadedScreen));
    _isLoaded = bool(_loadedScene);
    Application::SkipWaitForNextFrame();  // routines that wait for this screen check it once a frame
    _onScreenLoadResultSignal.Dispatch(*this);
}

// If loading or setting up the screen throws, unloads the scene and sets LoadError(), so that nobody waits for the screen forever.
Routine ScreenDetail::UnloadOnError(Routine loading) {
    try {
        co_await std::move(loading);
        co_return;
    } catch (const std::exception& error) {
        Log::Exception(error, _screenController);
    }
    const Operation unloading = BeginUnload();
    FailLoading();
    while (unloading && !unloading.IsDone()) co_await NextFrame();
    _unloadOperation = {};
    _isUnloading = false;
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

static Ref<Scene> FindLoadedScene(std::string_view name, Ref<Scene> ignored) {
    for (Scene* scene : Scenes::Loaded())
        if (scene->Name() == name && Ref(scene) != ignored) return scene;
    return {};
}

Routine ScreenDetail::DoLoadScreen(bool hideLoadedScreen) {
    _loadError = false;
    _isLoading = true;
    while (_isUnloading) co_await NextFrame();
    _loadOperation = Scenes::Load(ScreenName);
    if (!_loadOperation) co_return FailLoading();
    while (!_loadOperation.IsDone()) {
        Application::SkipWaitForNextFrame();  // a scene is loaded in steps, one in each frame
        co_await NextFrame();
    }
    const Ref<Scene> scene = FindLoadedScene(ScreenName, {});
    _loadedScene = scene;
    if (!scene) co_return FailLoading();

    const std::vector<SceneObject*> roots = scene->Roots();
    for (const Ref<SceneObject>& root : std::vector<Ref<SceneObject>>(roots.begin(), roots.end()))  // a loader may destroy some of them
        if (auto* loader = root ? root->Get<IAdditionalSceneLoader>() : nullptr) co_await loader->LoadAdditionalScenes(scene);

    _loadOperation = {};
    _isLoadOperationFinished = true;
    if (!scene) co_return FailLoading();
    co_await SetupScreen(hideLoadedScreen);
}

Routine ScreenDetail::SetupScreen(bool hideLoadedScreen) {
    _screenController = nullptr;
    for (SceneObject* root : _loadedScene->Roots())
        if (!_screenController) _screenController = root->Get<BaseScreenController>();
    _sceneSetupProgress = 0.4f;
    if (!_screenController) {
        SceneObject& object = SceneObject::Make(std::string(ScreenControllerSceneObjName));
        Scenes::Move(object, _loadedScene);
        _screenController = &object.Add<BaseScreenController>();
        _sceneSetupProgress = 1;
        co_await NextFrame();
    }

    for (SceneObject* root : _loadedScene->Roots()) {
        if (auto* leaf = root->Get<Behaviour::ScreenRootBehaviour>(); leaf && leaf->LinkType() == ViewBehaviourLinkType::Manual)
            leaf->FindAndLinkToScreenController();
        if (auto* parent = root->Get<Behaviour::ScreenRootParentBehaviour>(); parent && parent->LinkType() == ViewBehaviourLinkType::Manual)
            parent->FindAndLinkToScreenController();
    }

    _isLoading = false;
    if (hideLoadedScreen || _screenController->HidesOnLoad()) _screenController->HideScreenAfterLoad();
    co_await _screenController->InitializeScreen();
    _sceneSetupProgress = 1;
}

// ---- Leaving

void ScreenDetail::DisposeScreen(ScreenManager& manager, DisposedCallback callback, bool forceUnload) {
    if (!_isLoaded) return callback(*this);
    if (_screenController) _screenController->SetActive(false);
    if (forceUnload || IsGoingToBeUnloaded(manager))
        manager.StartRoutine(DoUnloadScene(std::move(callback)));
    else
        callback(*this);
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

Routine ScreenDetail::DoUnloadScene(DisposedCallback callback) {
    const std::shared_ptr<ScreenDetail> self = shared_from_this();
    while (_isLoading) co_await NextFrame();
    if (!_isUnloading && _loadedScene) {
        const Operation unloading = BeginUnload();
        while (unloading && !unloading.IsDone()) co_await NextFrame();
        _unloadOperation = {};
        _isUnloading = false;
    }
    callback(*this);
}

Routine ScreenDetail::ReloadScene(ReloadMode mode) {
    if (_isLoading || _isUnloading || !_loadedScene) co_return;
    const Ref<Scene> oldScene = _loadedScene;
    const bool loadsFirst = mode == ReloadMode::LoadThenUnloadAsync || mode == ReloadMode::LoadThenWaitForUnloadAsync;
    Operation unloading = loadsFirst ? Operation() : BeginUnload();
    const auto isStillUnloading = [&] { return unloading && !unloading.IsDone(); };
    if (mode == ReloadMode::UnloadFullyBeforeLoad)
        while (isStillUnloading()) co_await NextFrame();

    _loadError = false;
    _isLoading = true;
    _loadOperation = Scenes::Load(ScreenName);
    while ((_loadOperation && !_loadOperation.IsDone()) || isStillUnloading()) co_await NextFrame();

    if (loadsFirst) {
        if (!FindLoadedScene(ScreenName, oldScene)) co_return SetLoadError();
        unloading = BeginUnload();
        while (mode == ReloadMode::LoadThenWaitForUnloadAsync && isStillUnloading()) co_await NextFrame();
    }

    _loadOperation = _unloadOperation = {};
    _isUnloading = false;
    _loadedScene = FindLoadedScene(ScreenName, oldScene);
    if (!_loadedScene) co_return FailLoading();
    co_await UnloadOnError(SetupScreen(false));
    _isLoaded = bool(_loadedScene);
    _onScreenLoadResultSignal.Dispatch(*this);
}

// ---- AdditionalScenesLoader

void AdditionalScenesLoader::Describe(TypeBuilder<AdditionalScenesLoader>& type) {
    type.Base<Component>()
        .Field<&AdditionalScenesLoader::DestroySceneObjectWhenDone>("DestroySceneObjectWhenDone")
        .Field<&AdditionalScenesLoader::AdditionalScenes>("AdditionalScenes");
}

Routine AdditionalScenesLoader::LoadAdditionalScenes(Ref<Scene> destinationScene) {
    std::vector<std::pair<std::string, Operation>> loads;
    std::vector<Routine> nestedLoads;  // started by the loaders in the additional scenes
    for (const std::string& name : AdditionalScenes) {
        if (const Operation load = Scenes::Load(name))
            loads.emplace_back(name, load);
        else
            Log::Error("The additional scene '" + name + "' cannot be loaded.", this);
    }

    // Starts the loaders in a loaded scene and merges it into the destination. Returns false while the scene is still loading.
    const auto mergeIfLoaded = [&](const std::pair<std::string, Operation>& load) {
        const auto& [name, operation] = load;
        if (!operation.IsDone()) return false;
        const Ref<Scene> scene = Scenes::Find(Text::LastPart(name));
        if (!scene) return true;
        for (SceneObject* root : scene->Roots())
            if (auto* loader = root->Get<IAdditionalSceneLoader>()) nestedLoads.push_back(loader->LoadAdditionalScenes(destinationScene));
        Scenes::Merge(scene, destinationScene);
        return true;
    };
    while (true) {
        std::erase_if(loads, mergeIfLoaded);
        std::erase_if(nestedLoads, [](Routine& loading) { return !loading.Step(); });
        if (loads.empty() && nestedLoads.empty()) break;
        co_await NextFrame();
    }

    if (DestroySceneObjectWhenDone)
        Destroy(&GetSceneObject());
    else
        Destroy(this);
}

}  // namespace Orvik::View::Screen
