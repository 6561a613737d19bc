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
    Application::SetRunsInBackground(true);
    Application::SetSleepTimeout(-1);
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
    for (LoadOrderSection& section : order->LoadSections()) {
        if (section.Disabled()) continue;
        for (LoadOrderItem& item : section.LoadList()) {
            const Ref<SceneObject> original = item.Template();
            if (!original) continue;
            total += item.TemplateLoadWeight();
            for (const Ref<Component>& loadable : LoadOrderUtility::GetLoadableBehaviours(*original))
                total += item.GetRoutineLoadWeight(loadable);
        }
    }
    return total;
}
void GameLoaderOrdered::UpdateProgressState() {
    float loadedWeight = _currentLoadWeight;
    for (const auto& [id, running] : _tmpRoutineLoadWeights) loadedWeight += running.Progress;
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

// Continues in a new frame at once. The load order has many short steps, which would otherwise each wait for the display.
static auto NextFrameSoon() {
    Application::SkipWaitForNextFrame();
    return NextFrame();
}

Routine GameLoaderOrdered::LoadRoutine() {
    _currentLoadWeight = 0;
    _loadCompleted = false;
    _tmpRoutineLoadWeights.clear();
    co_await OnLoadStarting();
    _currentLoadWeight += _LoadStartLoadWeight;
    co_await NextFrameSoon();

    if (const Ref<LoadOrderDefinition> order = LoadOrder()) {
        CreateManagersScene(order->ManagersSceneName());
        for (LoadOrderSection& section : order->LoadSections()) {
            if (section.Disabled()) continue;
            co_await LoadSection(section);
            co_await NextFrameSoon();
        }
    } else {
        Log::Error(
            "Settings/" + LoaderSettings::Instance().Name() + ".json: without _LoadOrderDefinition the game starts without its managers",
            this);
    }
    while (!_tmpRoutineLoadWeights.empty()) co_await NextFrame();

    co_await OnLoadEnding();
    _currentLoadWeight += _LoadEndLoadWeight;
    co_await NextFrameSoon();  // lets the progress bar become full before the loading screen disappears
    RestoreRunInBackground();
    _loadCompleted = true;
    OnLoadCompleted();
    UnloadLoaderScene();
}

void GameLoaderOrdered::CreateManagersScene(const std::string& name) {
    Scene& managers = Scenes::Create(name);
    Scenes::SetActive(&managers);
    AGame* game = AGame::Instance();
    if (!game) return Log::Error("The first scene has no root object", this);
    Scenes::Move(game->GetSceneObject(), &managers);
    game->GetTransform().SetSiblingIndex(0);
}

Routine GameLoaderOrdered::LoadSection(LoadOrderSection& section) {
    if (section.RequireAllAsyncServicesLoaded()) {
        while (!_tmpRoutineLoadWeights.empty()) co_await NextFrame();
    } else {
        const std::vector<const Type*> required = section.RequiredAsyncServices();
        while (IsLoading(required)) co_await NextFrame();
    }
    for (LoadOrderItem& item : section.LoadList()) {
        co_await LoadItem(item);
        co_await NextFrameSoon();
    }
}

// Logs the components that are missing in the instance of a template, because a manager moved or destroyed their object when it woke.
static void WarnAboutMissing(const std::vector<Ref<Component>>& authored, std::vector<Ref<Component>> instantiated) {
    for (const Ref<Component>& original : authored) {
        const auto match = std::ranges::find_if(instantiated, [&](const Ref<Component>& instance) {
            return instance && &instance->GetType() == &original->GetType() && instance->Name() == original->Name();
        });
        if (match == instantiated.end())
            Log::Warning("'" + Loop::PathOf(*original) + "' left its template as it woke, and is not loaded");
        else
            instantiated.erase(match);
    }
}

Routine GameLoaderOrdered::LoadItem(LoadOrderItem& item) {
    const Ref<SceneObject> original = item.Template();
    if (!original) co_return;
    const Ref<SceneObject> instance = Instantiate(original);
    if (instance) instance->SetName(original->Name());
    _currentLoadWeight += item.TemplateLoadWeight();
    co_await NextFrameSoon();
    if (!instance) co_return;

    const std::vector<Ref<Component>> authored = LoadOrderUtility::GetLoadableBehaviours(*original);
    const std::vector<Ref<Component>> loadables = LoadOrderUtility::GetLoadableBehaviours(*instance);
    if (loadables.size() < authored.size()) WarnAboutMissing(authored, loadables);
    for (std::size_t i = 0; i < loadables.size(); ++i) {
        if (!loadables[i]) continue;
        const int id = BeginLoad(loadables[i], item.GetRoutineLoadWeight(i < authored.size() ? authored[i] : Ref<Component>()));
        StartRoutine(RunRoutine(id, RoutineKind::Loading));
        co_await AwaitLoaded(id);
        if (loadables[i] && Cast<IHasAsyncLoadingRoutine>(loadables[i].Get())) {
            StartRoutine(RunAsyncRoutine(id));
            continue;
        }
        co_await NextFrameSoon();
        EndLoad(id);
    }
}

namespace {
template <class List> auto* FindById(List& list, int id) {
    const auto found = std::find_if(list.begin(), list.end(), [&](const auto& entry) { return entry.first == id; });
    return found == list.end() ? nullptr : &found->second;
}
}  // namespace

int GameLoaderOrdered::BeginLoad(Ref<Component> loadable, float weight) {
    _tmpRoutineLoadWeights.push_back({++_lastId, {loadable, Loop::PathOf(*loadable), weight}});
    return _lastId;
}
void GameLoaderOrdered::EndLoad(int id) {
    if (const RunningLoad* ended = FindById(_tmpRoutineLoadWeights, id)) _currentLoadWeight += ended->Weight;
    std::erase_if(_tmpRoutineLoadWeights, [&](const auto& entry) { return entry.first == id; });
}
bool GameLoaderOrdered::IsLoading(const std::vector<const Type*>& types) const {
    for (const auto& [id, running] : _tmpRoutineLoadWeights)
        for (const Type* type : types)
            if (type && running.Loadable && running.Loadable->GetType().Is(*type)) return true;
    return false;
}

Routine GameLoaderOrdered::RunRoutine(int id, RoutineKind kind) {
    RunningLoad* running = FindById(_tmpRoutineLoadWeights, id);
    const Ref<Component> loadable = running->Loadable;
    const std::string name = running->Name;
    try {
        if (kind == RoutineKind::Async)
            co_await Cast<IHasAsyncLoadingRoutine>(loadable.Get())->AsyncLoadingRoutine();
        else
            co_await Cast<IHasLoadingRoutine>(loadable.Get())->LoadingRoutine();
    } catch (const std::exception& error) {  // the following steps depend on this one, so the start-up does not continue
        if (loadable) Log::Error("The start-up waits for " + name + ", whose loading failed: " + error.what());
        co_return;
    }
    if ((running = FindById(_tmpRoutineLoadWeights, id))) running->IsLoaded = true;
}

Routine GameLoaderOrdered::AwaitLoaded(int id) {
    constexpr double hurryDuration = 0.1, warningDelay = 10;
    const double startTime = Time::UnscaledNow();
    bool hasWarned = false;
    while (true) {
        RunningLoad& running = *FindById(_tmpRoutineLoadWeights, id);
        if (running.IsLoaded || !running.Loadable) co_return;  // a destroyed component counts as loaded
        running.Progress = Math::Clamp01(Cast<IHasLoadingRoutine>(running.Loadable.Get())->GetLoadingProgress()) * running.Weight;
        const double elapsed = Time::UnscaledNow() - startTime;
        if (elapsed < hurryDuration) Application::SkipWaitForNextFrame();
        if (elapsed >= warningDelay && !hasWarned) {
            Log::Warning("The start-up waits for " + running.Name);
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
