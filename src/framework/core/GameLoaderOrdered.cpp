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

static std::vector<LoadOrderItem*> EnabledItemsOf(LoadOrderDefinition& order) {
    std::vector<LoadOrderItem*> items;
    for (LoadOrderSection& section : order.LoadSections()) {
        if (section.Disabled()) continue;
        for (LoadOrderItem& item : section.LoadList()) items.push_back(&item);
    }
    return items;
}

float GameLoaderOrdered::CalculateTotalLoadWeight() const {
    float total = _LoadStartLoadWeight + _LoadEndLoadWeight;
    const Ref<LoadOrderDefinition> order = LoadOrder();
    if (!order) return total;

    // Add the weights of each template and of the components whose loading routines will run.
    for (LoadOrderItem* item : EnabledItemsOf(*order)) {
        const Ref<SceneObject> itemTemplate = item->Template();
        if (!itemTemplate) continue;

        total += item->TemplateLoadWeight();
        for (const Ref<Component>& loadable : LoadOrderUtility::GetLoadableBehaviours(*itemTemplate))
            total += item->GetRoutineLoadWeight(loadable);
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
static auto NextFrameWithoutDelay() {
    Application::SkipWaitForNextFrame();
    return NextFrame();
}

Routine GameLoaderOrdered::LoadRoutine() {
    _tmpRoutineLoadWeights.clear();
    _currentLoadWeight = 0;
    _loadCompleted = false;

    co_await OnLoadStarting();
    _currentLoadWeight += _LoadStartLoadWeight;
    co_await NextFrameWithoutDelay();

    co_await LoadManagers();
    while (HasRunningLoads()) co_await NextFrame();  // async loading routines may still be running

    co_await OnLoadEnding();
    _currentLoadWeight += _LoadEndLoadWeight;
    co_await NextFrameWithoutDelay();  // lets the loading screen show the final progress

    RestoreRunInBackground();
    _loadCompleted = true;
    OnLoadCompleted();
    UnloadLoaderScene();
}

Routine GameLoaderOrdered::LoadManagers() {
    const Ref<LoadOrderDefinition> order = LoadOrder();
    if (!order) {
        const std::string settingsFile = "Settings/" + LoaderSettings::Instance().Name() + ".json";
        Log::Error(settingsFile + ": _LoadOrderDefinition is missing, so the game starts without its managers", this);
        co_return;
    }

    CreateManagersScene(order->ManagersSceneName());
    for (LoadOrderSection& section : order->LoadSections()) {
        if (section.Disabled()) continue;
        co_await LoadSection(section);
        co_await NextFrameWithoutDelay();
    }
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

// Async loading routines of earlier sections may still be running. Waits for the routines that this section requires.
Routine GameLoaderOrdered::WaitForRequiredServices(const LoadOrderSection& section) {
    if (section.RequireAllAsyncServicesLoaded()) {
        while (HasRunningLoads()) co_await NextFrame();
    } else {
        const std::vector<const Type*> requiredServices = section.RequiredAsyncServices();
        while (IsLoadingAnyOf(requiredServices)) co_await NextFrame();
    }
}

Routine GameLoaderOrdered::LoadSection(LoadOrderSection& section) {
    co_await WaitForRequiredServices(section);
    for (LoadOrderItem& item : section.LoadList()) {
        co_await LoadItem(item);
        co_await NextFrameWithoutDelay();
    }
}

// Returns an iterator to the copy of the template's component, or end() if the instance has no copy.
static auto FindCopy(const Component& original, const std::vector<Ref<Component>>& instanceComponents) {
    return std::ranges::find_if(instanceComponents, [&](const Ref<Component>& candidate) {
        return candidate && &candidate->GetType() == &original.GetType() && candidate->Name() == original.Name();
    });
}

// Both lists contain components with a loading routine. Logs a warning for each component of the template that has no copy in the instance.
static void WarnAboutMissing(const std::vector<Ref<Component>>& templateComponents, std::vector<Ref<Component>> instanceComponents) {
    for (const Ref<Component>& original : templateComponents) {
        const auto copy = FindCopy(*original, instanceComponents);
        const bool isMissing = copy == instanceComponents.end();
        if (isMissing)
            Log::Warning("'" + Loop::PathOf(*original) + "' is not loaded, because its object was moved or destroyed when it woke");
        else
            instanceComponents.erase(copy);  // so that this copy does not match a second component
    }
}

Routine GameLoaderOrdered::LoadItem(LoadOrderItem& item) {
    const Ref<SceneObject> itemTemplate = item.Template();
    if (!itemTemplate) co_return;

    // Create the managers of this item. Some managers destroy their object when they wake, then `instance` is null.
    const Ref<SceneObject> instance = Instantiate(itemTemplate);
    if (instance) instance->SetName(itemTemplate->Name());  // without the "(Clone)" that Instantiate() adds
    _currentLoadWeight += item.TemplateLoadWeight();
    co_await NextFrameWithoutDelay();

    if (instance) co_await LoadComponents(item, itemTemplate, instance);
}

// Runs the loading routines of all components in the instance, one after the other.
Routine GameLoaderOrdered::LoadComponents(LoadOrderItem& item, Ref<SceneObject> itemTemplate, Ref<SceneObject> instance) {
    // Find the components that have a loading routine.
    const std::vector<Ref<Component>> templateLoadables = LoadOrderUtility::GetLoadableBehaviours(*itemTemplate);
    const std::vector<Ref<Component>> loadables = LoadOrderUtility::GetLoadableBehaviours(*instance);
    if (loadables.size() < templateLoadables.size()) WarnAboutMissing(templateLoadables, loadables);

    for (std::size_t i = 0; i < loadables.size(); ++i) {
        if (!loadables[i]) continue;

        // The load order stores the weights for the components of the template, so find the weight with the original component.
        const Ref<Component> templateLoadable = i < templateLoadables.size() ? templateLoadables[i] : Ref<Component>();
        const float weight = item.GetRoutineLoadWeight(templateLoadable);
        co_await LoadComponent(loadables[i], weight);
    }
}

Routine GameLoaderOrdered::LoadComponent(Ref<Component> loadable, float weight) {
    const int id = BeginLoad(loadable, weight);
    StartRoutine(RunLoadingRoutine(id, RoutineKind::Loading));
    co_await WaitUntilLoaded(id);

    const bool hasAsyncRoutine = loadable && Cast<IHasAsyncLoadingRoutine>(loadable.Get());
    if (hasAsyncRoutine) {
        StartRoutine(RunAsyncRoutine(id));  // runs in parallel with the next steps, and calls EndLoad() at its end
        co_return;
    }

    co_await NextFrameWithoutDelay();
    EndLoad(id);
}

int GameLoaderOrdered::BeginLoad(Ref<Component> loadable, float weight) {
    ++_lastId;
    _tmpRoutineLoadWeights.push_back({_lastId, {loadable, Loop::PathOf(*loadable), weight}});
    return _lastId;
}
void GameLoaderOrdered::EndLoad(int id) {
    if (const RunningLoad* ended = FindRunningLoad(id)) _currentLoadWeight += ended->Weight;
    std::erase_if(_tmpRoutineLoadWeights, [&](const auto& entry) { return entry.first == id; });
}
GameLoaderOrdered::RunningLoad* GameLoaderOrdered::FindRunningLoad(int id) {
    for (auto& [runningId, running] : _tmpRoutineLoadWeights)
        if (runningId == id) return &running;
    return nullptr;
}
bool GameLoaderOrdered::IsLoadingAnyOf(const std::vector<const Type*>& types) const {
    for (const auto& [id, running] : _tmpRoutineLoadWeights) {
        if (!running.Loadable) continue;
        for (const Type* type : types)
            if (type && running.Loadable->GetType().Is(*type)) return true;
    }
    return false;
}

Routine GameLoaderOrdered::CallLoadingRoutine(Component& loadable, RoutineKind kind) {
    if (kind == RoutineKind::Async) return Cast<IHasAsyncLoadingRoutine>(&loadable)->AsyncLoadingRoutine();
    return Cast<IHasLoadingRoutine>(&loadable)->LoadingRoutine();
}

Routine GameLoaderOrdered::RunLoadingRoutine(int id, RoutineKind kind) {
    const RunningLoad load = *FindRunningLoad(id);  // copied, because the list of running loads may change while the routine is running
    try {
        co_await CallLoadingRoutine(*load.Loadable, kind);
    } catch (const std::exception& error) {
        // IsLoaded stays false, so the start-up waits forever. But if the component has been destroyed, the start-up continues without it.
        if (load.Loadable)
            Log::Error("The start-up cannot continue, because the loading routine of " + load.Name + " failed: " + error.what());
        co_return;
    }

    if (RunningLoad* loaded = FindRunningLoad(id)) loaded->IsLoaded = true;
}

void GameLoaderOrdered::UpdateLoadedWeight(RunningLoad& running) {
    const float progress = Cast<IHasLoadingRoutine>(running.Loadable.Get())->GetLoadingProgress();
    running.LoadedWeight = Math::Clamp01(progress) * running.Weight;
}

Routine GameLoaderOrdered::WaitUntilLoaded(int id) {
    // During the first 0.1 seconds of each routine, do not wait for the display between frames. Then short routines end sooner.
    constexpr double fastFramesDuration = 0.1;
    constexpr double warningDelay = 10;  // seconds
    const double startTime = Time::UnscaledNow();
    bool hasWarned = false;

    while (true) {
        // Search the load in each frame, because the list of running loads may have changed.
        RunningLoad& running = *FindRunningLoad(id);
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
    FindRunningLoad(id)->IsLoaded = false;
    StartRoutine(RunLoadingRoutine(id, RoutineKind::Async));
    co_await WaitUntilLoaded(id);
    EndLoad(id);
}

}  // namespace Orvik::Core
