#pragma once
#include <string>
#include <vector>

#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"

namespace Orvik::Core {
class LoadOrderDefinition;
class LoadOrderItem;
class LoadOrderSection;

// Base of the loaders that start the game from its first scene. By default, a loader unloads the first scene at the end.
class AGameLoader : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AGameLoader>& type);
    Engine::Signal<float>& SignalOnProgressChanged() { return _signalOnProgressChanged; }  // sends the progress; 1 means complete

protected:
    void OnStart() final { StartRoutine(StartLoading()); }
    virtual Engine::Routine StartLoading();  // the base version lets the game continue in the background and keeps the screen on
    void RestoreRunInBackground();           // from now on, the game only runs in the background if _ApplicationRunInBackground is set
    void UnloadLoaderScene();                // unloads the loader's scene if _UnloadSelf is set

    bool _ApplicationRunInBackground = false, _UnloadSelf = true;

private:
    Engine::Signal<float> _signalOnProgressChanged;
};

// Loads the managers of the game in the load order of LoaderSettings. GameLoaderOrdered creates a scene for the managers, moves the root
// object there, and instantiates one template after the other. The loading routines run one after the other. An AsyncLoadingRoutine() runs
// in parallel with the following steps.
//
// If a loading routine fails or never ends, the start-up does not complete, and the log names the routine. A destroyed component counts as
// loaded.
class GameLoaderOrdered : public AGameLoader {
public:
    static void Describe(Engine::TypeBuilder<GameLoaderOrdered>& type);
    static Engine::Ref<LoadOrderDefinition> LoadOrder();
    static void SetLoadOrder(Engine::Ref<LoadOrderDefinition> order);

protected:
    Engine::Routine StartLoading() override;
    virtual Engine::Routine OnLoadStarting() { return {}; }
    virtual Engine::Routine OnLoadEnding() { return {}; }
    virtual void OnLoadCompleted() {}
    float CalculateTotalLoadWeight() const;
    void UpdateProgressState();

private:
    struct RunningLoad {  // a component whose loading routine is running
        Engine::Ref<Engine::Component> Loadable;
        std::string Name;        // for the log, such as "Saves:SaveDataLoader"
        float Weight;            // load weight of this component
        float LoadedWeight = 0;  // progress of the routine multiplied by Weight
        bool IsLoaded = false;
    };
    Engine::Routine LoadRoutine();
    Engine::Routine LoadManagers();
    void CreateManagersScene(const std::string& name);
    Engine::Routine LoadSection(LoadOrderSection& section);
    Engine::Routine WaitForRequiredServices(const LoadOrderSection& section);
    Engine::Routine LoadItem(LoadOrderItem& item);
    Engine::Routine LoadComponents(LoadOrderItem& item, Engine::Ref<Engine::SceneObject> itemTemplate,
                                   Engine::Ref<Engine::SceneObject> instance);
    Engine::Routine LoadComponent(Engine::Ref<Engine::Component> loadable, float weight);
    enum class RoutineKind { Loading, Async };
    static Engine::Routine CallLoadingRoutine(Engine::Component& loadable, RoutineKind kind);
    Engine::Routine RunLoadingRoutine(int id, RoutineKind kind);
    Engine::Routine WaitUntilLoaded(int id);
    static void UpdateLoadedWeight(RunningLoad& running);
    Engine::Routine RunAsyncRoutine(int id);
    int BeginLoad(Engine::Ref<Engine::Component> loadable, float weight);  // returns the id of the new RunningLoad
    void EndLoad(int id);
    RunningLoad* FindRunningLoad(int id);  // null if the load has ended
    bool HasRunningLoads() const { return !_tmpRoutineLoadWeights.empty(); }
    bool IsLoadingAnyOf(const std::vector<const Engine::Type*>& types) const;

    float _LoadStartLoadWeight = 0, _LoadEndLoadWeight = 0;
    float _currentLoadWeight = 0, _totalLoadWeight = 0;
    std::vector<std::pair<int, RunningLoad>> _tmpRoutineLoadWeights;  // the running loading routines, each with its id
    int _lastId = 0;
    bool _loadCompleted = false;
};

}  // namespace Orvik::Core
