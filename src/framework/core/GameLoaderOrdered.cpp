#include "framework/core/GameLoaderOrdered.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/platform/Application.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/AGame.h"
#include "framework/core/LoadOrder.h"

using namespace Engine;

namespace Orvik::Core {

void AGameLoader::Describe(TypeBuilder<AGameLoader>& type) {
    type.Base<Component>()
        .Field<&AGameLoader::_ApplicationRunInBackground>("_ApplicationRunInBackground")
        .Field<&AGameLoader::_UnloadSelf>("_UnloadSelf");
}
Routine AGameLoader::StartLoading() {
    constexpr int neverSleep = -1;
    Application::SetRunsInBackground(true);
    Application::SetSleepTimeout(neverSleep);
    co_return;
}
void AGameLoader::RestoreRunInBackground() { Application::SetRunsInBackground(_ApplicationRunInBackground); }
void AGameLoader::UnloadLoaderScene() {
    if (_UnloadSelf) Scenes::Unload(GetSceneObject().GetScene());
}

void GameLoaderOrdered::Describe(TypeBuilder<GameLoaderOrdered>& type) {
    type.Base<AGameLoader>()
        .Field<&GameLoaderOrdered::_LoadStartLoadWeight>("_LoadStartLoadWeight")
        .Field<&GameLoaderOrdered::_LoadEndLoadWeight>("_LoadEndLoadWeight");
}
Ref<LoadOrderDefinition> GameLoaderOrdered::LoadOrder() { return LoaderSettings::LoadOrderDefinition(); }
void GameLoaderOrdered::SetLoadOrder(Ref<LoadOrderDefinition> order) { LoaderSettings::SetLoadOrderDefinition(order); }

float GameLoaderOrdered::CalculateTotalLoadWeight() const {
    float total = _LoadStartLoadWeight + _LoadEndLoadWeight;
    const Ref<LoadOrderDefinition> order = LoadOrder();
    if (!order) return total;

    // Add the weights of each template and of the components whose loading routines will run.
    for (LoadOrderSection& section : order->LoadSections()) {
        if (section.Disabled()) continue;
        for (LoadOrderItem& item : section.LoadList()) {
            const Ref<SceneObject> itemTemplate = item.Template();
            if (!itemTemplate) continue;

            total += item.TemplateLoadWeight();
            for (const Ref<Component>& loadable : LoadOrderUtility::GetLoadableBehaviours(*itemTemplate))
                total += item.GetRoutineLoadWeight(loadable);
        }
    }
    return total;
}
void GameLoaderOrdered::UpdateProgressState() {
    float loadedWeight = _currentLoadWeight;
    for (const auto& [id, running] : _tmpRoutineLoadWeights) loadedWeight += running.LoadedWeight;
    SignalOnProgressChanged().Dispatch(_totalLoadWeight > 0 ? loadedWeight / _totalLoadWeight : 1);
}

Routine GameLoaderOrdered::StartLoading() {
    co_await AGameLoader::StartLoading();
    _totalLoadWeight = CalculateTotalLoadWeight();
    StartRoutine(LoadRoutine());
    while (!_loadCompleted) {
        UpdateProgressState();
        co_await NextFrame();
    }
}

// Waits for the next frame, which starts immediately instead of at the next refresh of the display. This makes the start-up faster.
static auto ImmediateNextFrame() {
    Application::SkipWaitForNextFrame();
    return NextFrame();
}

Routine GameLoaderOrdered::LoadRoutine() {
    auto& runningLoads = _tmpRoutineLoadWeights;
    runningLoads.clear();
    _currentLoadWeight = 0;
    _loadCompleted = false;

    co_await OnLoadStarting();
    _currentLoadWeight += _LoadStartLoadWeight;
    co_await ImmediateNextFrame();

    // Create the managers of the game, section by section.
    if (const Ref<LoadOrderDefinition> order = LoadOrder()) {
        CreateManagersScene(order->ManagersSceneName());
        for (LoadOrderSection& section : order->LoadSections()) {
            if (section.Disabled()) continue;
            co_await LoadSection(section);
            co_await ImmediateNextFrame();
        }
    } else {
        const std::string settingsFile = "Settings/" + LoaderSettings::Instance().Name() + ".json";
        Log::Error(settingsFile + ": _LoadOrderDefinition is missing, so the game starts without its managers", this);
    }

    // Wait for the async loading routines that are still running.
    while (!runningLoads.empty()) co_await NextFrame();

    co_await OnLoadEnding();
    _currentLoadWeight += _LoadEndLoadWeight;
    co_await ImmediateNextFrame();  // lets the loading screen show the final progress

    RestoreRunInBackground();
    _loadCompleted = true;
    OnLoadCompleted();
    UnloadLoaderScene();
}

void GameLoaderOrdered::CreateManagersScene(const std::string& name) {
    // Managers are created in the active scene, so activate the new scene.
    Scene& managersScene = Scenes::Create(name);
    Scenes::SetActive(&managersScene);

    // Move the root object of the game to this scene, as its first object.
    AGame* game = AGame::Instance();
    if (!game) {
        Log::Error("The first scene has no root object: no object in it has a component derived from AGame", this);
        return;
    }
    Scenes::Move(game->GetSceneObject(), &managersScene);
    game->GetTransform().SetSiblingIndex(0);
}

Routine GameLoaderOrdered::LoadSection(LoadOrderSection& section) {
    // Async loading routines of earlier sections may still be running. Wait for the routines that this section requires.
    if (section.RequireAllAsyncServicesLoaded()) {
        const auto& runningLoads = _tmpRoutineLoadWeights;
        while (!runningLoads.empty()) co_await NextFrame();
    } else {
        const std::vector<const Type*> requiredServices = section.RequiredAsyncServices();
        while (IsLoading(requiredServices)) co_await NextFrame();
    }

    for (LoadOrderItem& item : section.LoadList()) {
        co_await LoadItem(item);
        co_await ImmediateNextFrame();
    }
}

// Compares the components with a loading routine in a template and in its instance. Logs a warning for each one that the instance lacks.
static void WarnAboutMissing(const std::vector<Ref<Component>>& templateLoadables, std::vector<Ref<Component>> instanceLoadables) {
    for (const Ref<Component>& original : templateLoadables) {
        // Find the copy of this component.
        const auto isCopy = [&](const Ref<Component>& candidate) {
            return candidate && &candidate->GetType() == &original->GetType() && candidate->Name() == original->Name();
        };
        const auto copy = std::ranges::find_if(instanceLoadables, isCopy);

        const bool isMissing = copy == instanceLoadables.end();
        if (isMissing)
            Log::Warning("'" + Loop::PathOf(*original) + "' is not loaded, because its object was moved or destroyed when it woke");
        else
            instanceLoadables.erase(copy);  // so that this copy does not match a second component
    }
}

Routine GameLoaderOrdered::LoadItem(LoadOrderItem& item) {
    const Ref<SceneObject> itemTemplate = item.Template();
    if (!itemTemplate) co_return;

    // Create the managers of this item. Some managers destroy their object when they wake, then `instance` is null.
    const Ref<SceneObject> instance = Instantiate(itemTemplate);
    if (instance) instance->SetName(itemTemplate->Name());  // without the "(Clone)" that Instantiate() adds
    _currentLoadWeight += item.TemplateLoadWeight();
    co_await ImmediateNextFrame();
    if (!instance) co_return;

    // Find the components that have a loading routine.
    const std::vector<Ref<Component>> templateLoadables = LoadOrderUtility::GetLoadableBehaviours(*itemTemplate);
    const std::vector<Ref<Component>> loadables = LoadOrderUtility::GetLoadableBehaviours(*instance);
    if (loadables.size() < templateLoadables.size()) WarnAboutMissing(templateLoadables, loadables);

    // Run the loading routines one after the other.
    for (std::size_t i = 0; i < loadables.size(); ++i) {
        if (!loadables[i]) continue;

        // The load order stores the weights for the components of the template, so find the weight with the original component.
        const Ref<Component> templateLoadable = i < templateLoadables.size() ? templateLoadables[i] : Ref<Component>();
        const float weight = item.GetRoutineLoadWeight(templateLoadable);
        const int id = BeginLoad(loadables[i], weight);
        StartRoutine(RunRoutine(id, RoutineKind::Loading));
        co_await AwaitLoaded(id);

        const bool hasAsyncRoutine = loadables[i] && Cast<IHasAsyncLoadingRoutine>(loadables[i].Get());
        if (hasAsyncRoutine) {
            StartRoutine(RunAsyncRoutine(id));  // runs in parallel with the next steps, and calls EndLoad() at its end
        } else {
            co_await ImmediateNextFrame();
            EndLoad(id);
        }
    }
}

template <class List> static auto* FindById(List& list, int id) {
    const auto found = std::find_if(list.begin(), list.end(), [&](const auto& entry) { return entry.first == id; });
    return found == list.end() ? nullptr : &found->second;
}

int GameLoaderOrdered::BeginLoad(Ref<Component> loadable, float weight) {
    ++_lastId;
    _tmpRoutineLoadWeights.push_back({_lastId, {loadable, Loop::PathOf(*loadable), weight}});
    return _lastId;
}
void GameLoaderOrdered::EndLoad(int id) {
    if (const RunningLoad* ended = FindById(_tmpRoutineLoadWeights, id)) _currentLoadWeight += ended->Weight;
    std::erase_if(_tmpRoutineLoadWeights, [&](const auto& entry) { return entry.first == id; });
}
bool GameLoaderOrdered::IsLoading(const std::vector<const Type*>& types) const {
    for (const auto& [id, running] : _tmpRoutineLoadWeights) {
        if (!running.Loadable) continue;
        for (const Type* type : types)
            if (type && running.Loadable->GetType().Is(*type)) return true;
    }
    return false;
}

Routine GameLoaderOrdered::RunRoutine(int id, RoutineKind kind) {
    auto& runningLoads = _tmpRoutineLoadWeights;
    RunningLoad* running = FindById(runningLoads, id);
    const Ref<Component> loadable = running->Loadable;
    const std::string name = running->Name;

    try {
        if (kind == RoutineKind::Async)
            co_await Cast<IHasAsyncLoadingRoutine>(loadable.Get())->AsyncLoadingRoutine();
        else
            co_await Cast<IHasLoadingRoutine>(loadable.Get())->LoadingRoutine();
    } catch (const std::exception& error) {
        // IsLoaded stays false, so the start-up does not complete, unless the component has been destroyed.
        if (loadable) Log::Error("The start-up cannot continue, because the loading routine of " + name + " failed: " + error.what());
        co_return;
    }

    // Search again: the list may have changed while the routine was running.
    running = FindById(runningLoads, id);
    if (running) running->IsLoaded = true;
}

void GameLoaderOrdered::UpdateLoadedWeight(RunningLoad& running) {
    const float progress = Cast<IHasLoadingRoutine>(running.Loadable.Get())->GetLoadingProgress();
    running.LoadedWeight = Math::Clamp01(progress) * running.Weight;
}

Routine GameLoaderOrdered::AwaitLoaded(int id) {
    // During the first 0.1 seconds of each routine, do not wait for the display between frames. Then short routines end sooner.
    constexpr double fastFramesDuration = 0.1;
    constexpr double warningDelay = 10;  // seconds
    const double startTime = Time::UnscaledNow();
    bool hasWarned = false;

    auto& runningLoads = _tmpRoutineLoadWeights;
    while (true) {
        // Search the entry in each frame: the list may have changed.
        RunningLoad& running = *FindById(runningLoads, id);
        const bool isDestroyed = !running.Loadable;
        if (running.IsLoaded || isDestroyed) co_return;

        UpdateLoadedWeight(running);
        const double elapsed = Time::UnscaledNow() - startTime;
        if (elapsed < fastFramesDuration) Application::SkipWaitForNextFrame();
        if (elapsed >= warningDelay && !hasWarned) {
            Log::Warning("The start-up is still waiting for the loading routine of " + running.Name);
            hasWarned = true;
        }

        co_await NextFrame();
    }
}

Routine GameLoaderOrdered::RunAsyncRoutine(int id) {
    FindById(_tmpRoutineLoadWeights, id)->IsLoaded = false;
    StartRoutine(RunRoutine(id, RoutineKind::Async));
    co_await AwaitLoaded(id);
    EndLoad(id);
}

}  // namespace Orvik::Core
