#include "framework/core/SceneListLoader.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Operation.h"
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

Routine GameLoader::StartLoading() {
    co_await AGameLoader::StartLoading();
    _currentPercentage = 0;
    _totalWeight = _InitializePercentageWeight;
    const auto isUsed = [](const SceneSetup& setup) { return !setup.SceneName().empty() && !setup.Disabled(); };
    for (const SceneSetup& setup : SceneSetups())
        if (isUsed(setup)) _totalWeight += setup.LoadPercentageWeight();
    for (const SceneSetup& setup : SceneSetups())
        if (isUsed(setup)) co_await LoadScene(setup);

    const float percentageBefore = _currentPercentage;
    InitializationProgress = 0;
    StartRoutine(InitializeGame());
    bool isReady = false;
    while (!isReady) {
        isReady = InitializationProgress >= 1;
        SetCurrentPercentage(percentageBefore + InitializationProgress * FractionOfTotal(_InitializePercentageWeight));
        co_await NextFrame();
    }
    RestoreRunInBackground();
    co_await OpenFirstScreen();
    UnloadLoaderScene();
}

static int CountChildrenOfGame() {
    const AGame* game = AGame::Instance();
    return game ? game->GetTransform().ChildCount() : 0;
}
// Logs the components that moved below the root object of the game when they woke: they are no longer found in their scene.
static void WarnAboutMoved(int childCountBefore) {
    for (int i = childCountBefore; i < CountChildrenOfGame(); ++i)
        for (const Component* component : AGame::Instance()->GetTransform().Child(i).GetSceneObject().Components())
            if (Cast<IHasLoadingRoutine>(component))
                Log::Warning("'" + Loop::PathOf(*component) + "' left its scene as it woke, and is not loaded");
}

Routine GameLoader::LoadScene(const SceneSetup& setup) {
    _currentWeight = setup.LoadPercentageWeight();
    const float endPercentage = _currentPercentage + FractionOfTotal(_currentWeight);
    if (setup.RunLoadingRoutines()) _currentWeight /= 2;  // the other half is for the loading routines
    const int childCountBefore = CountChildrenOfGame();
    co_await LoadAsync(setup.SceneName());
    if (setup.RunLoadingRoutines()) {
        WarnAboutMoved(childCountBefore);
        co_await AwaitRoutines(setup.SceneName(), _currentPercentage, endPercentage);
    }
    _currentPercentage = endPercentage;
    OnProgressChange(endPercentage);
    co_await NextFrame();
    if (setup.SetActiveOnLoad()) Scenes::SetActive(Scenes::Find(setup.SceneName()));
    if (!setup.UnloadAfterActivation()) co_return;
    const RoutineHandle unloading = StartRoutine(UnloadAsync(setup.SceneName()));
    if (setup.WaitForUnloadToComplete()) co_await unloading;
}

Routine GameLoader::AwaitRoutines(const std::string& sceneName, float from, float to) {
    std::vector<Ref<Component>> loadables;
    if (const Ref<Scene> scene = Scenes::Find(sceneName))
        for (SceneObject* root : scene->Roots())
            for (Component* component : root->Components())
                if (Cast<IHasLoadingRoutine>(component)) loadables.push_back(component);
    for (const Ref<Component>& loadable : loadables) StartRoutine(Cast<IHasLoadingRoutine>(loadable.Get())->LoadingRoutine());
    const float count = static_cast<float>(loadables.size());
    for (float sum = 0; sum < count;) {
        sum = 0;
        for (const Ref<Component>& loadable : loadables)  // a destroyed component counts as loaded
            sum += loadable ? Cast<IHasLoadingRoutine>(loadable.Get())->GetLoadingProgress() : 1;
        SetCurrentPercentage(Math::Lerp(from, to, sum / count));
        co_await NextFrame();
    }
}

Routine GameLoader::LoadAsync(std::string sceneName, Callback<void()> callback) {
    co_await NextFrame();
    Scenes::SetPriority(_LoadThreadPriority);
    const Operation loading = Scenes::Load(sceneName);
    const float sceneFraction = FractionOfTotal(_currentWeight);
    if (!loading) Log::Error("The scene '" + sceneName + "' of the load list does not exist", this);
    float lastProgress = -1;
    while (loading && !loading.IsDone()) {
        const float progress = _currentPercentage + loading.Progress() * sceneFraction;
        if (!Math::AreNearlyEqual(progress, lastProgress)) {
            lastProgress = progress;
            OnProgressChange(progress);
        }
        co_await NextFrame();
    }
    _currentPercentage += sceneFraction;
    callback();
}
Routine GameLoader::UnloadAsync(std::string sceneName, Callback<void()> callback) {
    co_await NextFrame();
    Scenes::SetPriority(_UnloadThreadPriority);
    const Operation unloading = Scenes::Unload(Scenes::Find(sceneName));
    while (unloading && !unloading.IsDone()) co_await NextFrame();
    callback();
}

}  // namespace Orvik::Core
