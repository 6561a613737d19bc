#include "framework/core/SceneListLoader.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/scene/Loop.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/AGame.h"
#include "framework/core/LoadingRoutine.h"

using namespace Engine;

namespace Orvik::Core {

void SceneSetup::Describe(TypeBuilder<SceneSetup>& type) {
    type.Field<&SceneSetup::_SceneName>("_SceneName")
        .Field<&SceneSetup::_Disabled>("_Disabled")
        .Field<&SceneSetup::_IsCurrentlyDisabledByDefines>("_IsCurrentlyDisabledByDefines")
        .Field<&SceneSetup::_SetActiveOnLoad>("_SetActiveOnLoad")
        .Field<&SceneSetup::_UnloadAfterActivation>("_UnloadAfterActivation")
        .Field<&SceneSetup::_WaitForUnloadToComplete>("_WaitForUnloadToComplete")
        .Field<&SceneSetup::_LoadPercentageWeight>("_LoadPercentageWeight")
        .Field<&SceneSetup::_RunLoadingRoutines>("_RunLoadingRoutines");
}
void SceneLoadList::Describe(TypeBuilder<SceneLoadList>& type) {
    type.Base<DataAsset>().Field<&SceneLoadList::_ScenesToLoad>("_ScenesToLoad");
}
void GameLoader::Describe(TypeBuilder<GameLoader>& type) {
    type.Base<AGameLoader>()
        .Field<&GameLoader::_LoadThreadPriority>("_LoadThreadPriority")
        .Field<&GameLoader::_UnloadThreadPriority>("_UnloadThreadPriority")
        .Field<&GameLoader::_InitializePercentageWeight>("_InitializePercentageWeight")
        .Field<&GameLoader::_SceneLoadListObject>("_SceneLoadListObject")
        .Field<&GameLoader::_LegacySceneLoadList>("_LegacySceneLoadList");
}

const std::vector<SceneSetup>& GameLoader::SceneSetups() const {
    return _SceneLoadListObject ? _SceneLoadListObject->ScenesToLoad() : _LegacySceneLoadList;
}
void GameLoader::SetCurrentPercentage(float percentage) {
    if (percentage == _currentPercentage) return;
    _currentPercentage = percentage;
    OnProgressChange(percentage);
}
Routine GameLoader::InitializeGame() {
    InitializationProgress = 1;
    co_return;
}

static bool ShouldLoad(const SceneSetup& setup) { return !setup.SceneName().empty() && !setup.Disabled(); }

float GameLoader::CalculateTotalWeight() const {
    float totalWeight = _InitializePercentageWeight;
    for (const SceneSetup& setup : SceneSetups())
        if (ShouldLoad(setup)) totalWeight += setup.LoadPercentageWeight();
    return totalWeight;
}

Routine GameLoader::StartLoading() {
    co_await AGameLoader::StartLoading();

    // Calculate the total weight first: the progress of each scene is a fraction of the total.
    _currentPercentage = 0;
    _totalWeight = CalculateTotalWeight();

    for (const SceneSetup& setup : SceneSetups())
        if (ShouldLoad(setup)) co_await LoadScene(setup);
    co_await RunInitialization();

    RestoreRunInBackground();
    co_await OpenFirstScreen();
    UnloadLoaderScene();
}

Routine GameLoader::RunInitialization() {
    const float startPercentage = _currentPercentage;
    InitializationProgress = 0;
    StartRoutine(InitializeGame());  // raises InitializationProgress to 1

    bool isInitialized = false;
    do {
        isInitialized = InitializationProgress >= 1;  // read before the wait, so that the final progress is still shown for one frame
        SetCurrentPercentage(startPercentage + InitializationProgress * FractionOfTotal(_InitializePercentageWeight));
        co_await NextFrame();
    } while (!isInitialized);
}

static int CountChildrenOfGame() {
    const AGame* game = AGame::Instance();
    return game ? game->GetTransform().ChildCount() : 0;
}
// Logs a warning if managers of the loaded scene have moved below the root object of the game. Their loading routines will not run.
static void WarnAboutMovedManagers(int oldChildCount) {
    for (int i = oldChildCount; i < CountChildrenOfGame(); ++i) {
        const SceneObject& movedObject = AGame::Instance()->GetTransform().Child(i).GetSceneObject();
        for (const Component* component : movedObject.Components())
            if (Cast<IHasLoadingRoutine>(component))
                Log::Warning("'" + Loop::PathOf(*component) + "' is not loaded, because it moved out of its scene when it woke");
    }
}

Routine GameLoader::LoadScene(const SceneSetup& setup) {
    const float sceneWeight = setup.LoadPercentageWeight();
    const float endPercentage = _currentPercentage + FractionOfTotal(sceneWeight);

    // If loading routines follow, loading the scene and running the routines each count for half of the scene's weight.
    _currentWeight = setup.RunLoadingRoutines() ? sceneWeight / 2 : sceneWeight;
    const int oldChildCount = CountChildrenOfGame();
    co_await LoadAsync(setup.SceneName());
    if (setup.RunLoadingRoutines()) {
        WarnAboutMovedManagers(oldChildCount);
        co_await RunLoadingRoutines(setup.SceneName(), _currentPercentage, endPercentage);
    }

    // Report the final progress of this scene.
    _currentPercentage = endPercentage;
    OnProgressChange(endPercentage);
    co_await NextFrame();

    co_await ActivateAndUnload(setup);
}

Routine GameLoader::ActivateAndUnload(const SceneSetup& setup) {
    if (setup.SetActiveOnLoad()) Scenes::SetActive(Scenes::Find(setup.SceneName()));

    if (!setup.UnloadAfterActivation()) co_return;
    const RoutineHandle unloading = StartRoutine(UnloadAsync(setup.SceneName()));
    if (setup.WaitForUnloadToComplete()) co_await unloading;
}

static std::vector<Ref<Component>> FindLoadablesOnRoots(const std::string& sceneName) {
    std::vector<Ref<Component>> loadables;
    if (const Ref<Scene> scene = Scenes::Find(sceneName))
        for (SceneObject* root : scene->Roots())
            for (Component* component : root->Components())
                if (Cast<IHasLoadingRoutine>(component)) loadables.push_back(component);
    return loadables;
}
static float SumProgress(const std::vector<Ref<Component>>& loadables) {
    float sum = 0;
    for (const Ref<Component>& loadable : loadables)  // a destroyed component counts as loaded
        sum += loadable ? Cast<IHasLoadingRoutine>(loadable.Get())->GetLoadingProgress() : 1;
    return sum;
}

Routine GameLoader::RunLoadingRoutines(const std::string& sceneName, float startPercentage, float endPercentage) {
    // Start all loading routines, which run in parallel.
    const std::vector<Ref<Component>> loadables = FindLoadablesOnRoots(sceneName);
    for (const Ref<Component>& loadable : loadables) StartRoutine(Cast<IHasLoadingRoutine>(loadable.Get())->LoadingRoutine());

    // Wait until all components report a progress of 1.
    const float loadableCount = static_cast<float>(loadables.size());
    float totalProgress = 0;
    while (totalProgress < loadableCount) {
        totalProgress = SumProgress(loadables);
        const float averageProgress = totalProgress / loadableCount;
        SetCurrentPercentage(Math::Lerp(startPercentage, endPercentage, averageProgress));
        co_await NextFrame();
    }
}

Routine GameLoader::LoadAsync(std::string sceneName, Callback<void()> callback) {
    co_await NextFrame();
    Scenes::SetPriority(_LoadThreadPriority);
    const Operation loading = Scenes::Load(sceneName);
    const float sceneFraction = FractionOfTotal(_currentWeight);
    if (loading)
        co_await ReportProgressUntilDone(loading, sceneFraction);
    else
        Log::Error("The scene '" + sceneName + "' of the load list does not exist", this);

    _currentPercentage += sceneFraction;
    callback();
}

// `sceneFraction` is how much the loader's progress increases while the scene is loading, for example 0.2 for 20 %.
Routine GameLoader::ReportProgressUntilDone(const Operation& loading, float sceneFraction) {
    float lastProgress = -1;
    while (!loading.IsDone()) {
        const float progress = _currentPercentage + loading.Progress() * sceneFraction;
        if (!Math::AreNearlyEqual(progress, lastProgress)) {
            lastProgress = progress;
            OnProgressChange(progress);
        }
        co_await NextFrame();
    }
}

Routine GameLoader::UnloadAsync(std::string sceneName, Callback<void()> callback) {
    co_await NextFrame();
    Scenes::SetPriority(_UnloadThreadPriority);
    const Operation unloading = Scenes::Unload(Scenes::Find(sceneName));
    while (unloading && !unloading.IsDone()) co_await NextFrame();
    callback();
}

}  // namespace Orvik::Core
