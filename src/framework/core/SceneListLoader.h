#pragma once
#include <string>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/Operation.h"
#include "engine/scene/Scene.h"
#include "framework/core/GameLoaderOrdered.h"

namespace Orvik::Core {

class SceneSetup {
public:
    static void Describe(Engine::TypeBuilder<SceneSetup>& type);
    const std::string& SceneName() const { return _SceneName; }  // the entry is skipped if this is empty
    bool Disabled() const { return _Disabled || _IsCurrentlyDisabledByDefines; }
    bool SetActiveOnLoad() const { return _SetActiveOnLoad; }
    bool UnloadAfterActivation() const { return _UnloadAfterActivation; }
    bool WaitForUnloadToComplete() const { return _WaitForUnloadToComplete; }
    float LoadPercentageWeight() const { return _LoadPercentageWeight; }
    // If true, the loader also runs the loading routines of all components on the scene's root objects, in parallel.
    bool RunLoadingRoutines() const { return _RunLoadingRoutines; }

private:
    std::string _SceneName;
    bool _Disabled = false, _IsCurrentlyDisabledByDefines = false;
    bool _SetActiveOnLoad = true, _UnloadAfterActivation = false, _WaitForUnloadToComplete = false;
    float _LoadPercentageWeight = 1;
    bool _RunLoadingRoutines = false;
};
class SceneLoadList : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<SceneLoadList>& type);
    const std::vector<SceneSetup>& ScenesToLoad() const { return _ScenesToLoad; }

private:
    std::vector<SceneSetup> _ScenesToLoad;
};

// Starts the game by loading a list of scenes one after the other. Then the loader runs InitializeGame() and OpenFirstScreen().
class GameLoader : public AGameLoader {
public:
    static void Describe(Engine::TypeBuilder<GameLoader>& type);
    const std::vector<SceneSetup>& SceneSetups() const;

protected:
    Engine::Routine StartLoading() override;
    virtual Engine::Routine InitializeGame();  // must raise InitializationProgress to 1; the loader waits for this
    virtual Engine::Routine OpenFirstScreen() { return {}; }
    Engine::Routine LoadAsync(std::string sceneName, Engine::Callback<void()> callback = {});
    Engine::Routine UnloadAsync(std::string sceneName, Engine::Callback<void()> callback = {});
    void OnProgressChange(float progress) { SignalOnProgressChanged().Dispatch(progress); }

    float InitializationProgress = 0;

private:
    float CalculateTotalWeight() const;
    Engine::Routine LoadScene(const SceneSetup& setup);
    Engine::Routine ActivateAndUnload(const SceneSetup& setup);  // activates or unloads the scene if the setup requires it
    // `startPercentage` and `endPercentage` are the progress of the loader before and after the routines.
    Engine::Routine RunLoadingRoutines(const std::string& sceneName, float startPercentage, float endPercentage);
    Engine::Routine RunInitialization();  // runs InitializeGame() and reports its progress
    Engine::Routine ReportProgressUntilDone(const Engine::Operation& loading, float sceneFraction);
    void SetCurrentPercentage(float percentage);
    float FractionOfTotal(float weight) const { return _totalWeight > 0 ? weight / _totalWeight : 0; }

    Engine::LoadingPriority _LoadThreadPriority = Engine::LoadingPriority::Low, _UnloadThreadPriority = Engine::LoadingPriority::Low;
    float _InitializePercentageWeight = 1;
    Engine::Ref<SceneLoadList> _SceneLoadListObject;
    std::vector<SceneSetup> _LegacySceneLoadList;
    float _totalWeight = 0;        // sum of the weights of the scenes to load and of the initialisation
    float _currentWeight = 0;      // the weight that LoadAsync() adds to the progress when a scene is loaded
    float _currentPercentage = 0;  // 1 is 100 %
};

}  // namespace Orvik::Core
