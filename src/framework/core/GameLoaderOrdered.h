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

// Base of the loaders that bring the program up from its first scene, and leave that scene when they are done.
class AGameLoader : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AGameLoader>& type);
    Engine::Signal<float>& SignalOnProgressChanged() { return _signalOnProgressChanged; }  // 0 to 1

protected:
    void OnStart() final { StartRoutine(StartLoading()); }
    virtual Engine::Routine StartLoading();  // here: the program runs in the background and the screen stays on
    void RestoreRunInBackground();           // as authored
    void Leave();                            // unloads the loader's scene, unless it is authored to stay

    bool _ApplicationRunInBackground = false, _UnloadSelf = true;

private:
    Engine::Signal<float> _signalOnProgressChanged;
};

// Works through the load order of LoaderSettings: makes a scene for the managers with the root object in it, instantiates one template
// after the other there and runs the loading routines of its components, each to its end; only their asynchronous tails run beside
// what follows. A frame passes after each step, so that the loading screen keeps moving.
//
// A routine that fails or never ends keeps the start-up waiting, and the log names it.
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
    struct InFlight {  // a loading routine that runs
        Engine::Ref<Engine::Component> Loadable;
        std::string Name;  // "Saves:SaveDataLoader"
        float Weight, Progress = 0;
        bool IsLoaded = false;
    };
    Engine::Routine LoadRoutine();
    void MakeManagersScene(const std::string& name);
    Engine::Routine LoadSection(LoadOrderSection& section);
    Engine::Routine LoadItem(LoadOrderItem& item);
    Engine::Routine Run(int id, bool isTail);
    Engine::Routine AwaitLoaded(int id);
    Engine::Routine RunTail(int id);
    int Begin(Engine::Ref<Engine::Component> loadable, float weight);
    void End(int id);
    bool IsInFlight(const std::vector<const Engine::Type*>& types) const;

    float _LoadStartLoadWeight = 0, _LoadEndLoadWeight = 0;
    float _currentLoadWeight = 0, _totalLoadWeight = 0;
    std::vector<std::pair<int, InFlight>> _tmpRoutineLoadWeights;
    int _lastId = 0;
    bool _loadCompleted = false;
};

}  // namespace Orvik::Core
