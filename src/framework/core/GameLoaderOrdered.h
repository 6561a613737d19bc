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

// Base of the loaders that start the game from its first scene, and unload that scene when they are done.
class AGameLoader : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AGameLoader>& type);
    Engine::Signal<float>& SignalOnProgressChanged() { return _signalOnProgressChanged; }  // 0 to 1

protected:
    void OnStart() final { StartRoutine(StartLoading()); }
    virtual Engine::Routine StartLoading();  // keeps the game running in the background and the screen on
    void RestoreRunInBackground();           // applies _ApplicationRunInBackground
    void UnloadLoaderScene();                // unloads the loader's scene if _UnloadSelf is set

    bool _ApplicationRunInBackground = false, _UnloadSelf = true;

private:
    Engine::Signal<float> _signalOnProgressChanged;
};

// Loads the managers of the game in the load order of LoaderSettings. It creates a scene for them, moves the root object there, and
// instantiates one template after the other. The LoadingRoutine() of each component runs to its end before the next one starts; only an
// AsyncLoadingRoutine() runs in parallel with the following steps. Each step is followed by a new frame, so that the loading screen keeps
// moving.
//
// If a loading routine fails or never ends, the start-up does not continue, and the log names the routine.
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
        std::string Name;  // "Saves:SaveDataLoader"
        float Weight, Progress = 0;
        bool IsLoaded = false;
    };
    Engine::Routine LoadRoutine();
    void CreateManagersScene(const std::string& name);
    Engine::Routine LoadSection(LoadOrderSection& section);
    Engine::Routine LoadItem(LoadOrderItem& item);
    enum class RoutineKind { Loading, Async };
    Engine::Routine RunRoutine(int id, RoutineKind kind);
    Engine::Routine AwaitLoaded(int id);
    Engine::Routine RunAsyncRoutine(int id);
    int BeginLoad(Engine::Ref<Engine::Component> loadable, float weight);
    void EndLoad(int id);
    bool IsLoading(const std::vector<const Engine::Type*>& types) const;

    float _LoadStartLoadWeight = 0, _LoadEndLoadWeight = 0;
    float _currentLoadWeight = 0, _totalLoadWeight = 0;
    std::vector<std::pair<int, RunningLoad>> _tmpRoutineLoadWeights;
    int _lastId = 0;
    bool _loadCompleted = false;
};

}  // namespace Orvik::Core
