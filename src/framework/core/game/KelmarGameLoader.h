#pragma once
#include <string>

#include "framework/core/GameLoaderOrdered.h"
#include "framework/core/LoadingRoutine.h"

namespace Kelmar {

// The start-up loader of this game. At the end, the loader preloads the screens and opens the first screen.
class KelmarGameLoader : public Orvik::Core::GameLoaderOrdered {
public:
    static void Describe(Engine::TypeBuilder<KelmarGameLoader>& type);

protected:
    Engine::Routine OnLoadEnding() override;  // preloads the screens if they are not preloaded yet
    void OnLoadCompleted() override;          // opens the first screen

private:
    std::string _InitialScreen = "Level";
};

// Preloads the screens and opens the first one, as part of the load order. Games with a KelmarGameLoader do not need this component.
class GameLoadFinalization : public Engine::Component, public virtual Orvik::Core::IHasLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<GameLoadFinalization>& type);
    Engine::Routine LoadingRoutine() override;
    float GetLoadingProgress() const override;

private:
    std::string _InitialScreen = "Level";
};

}  // namespace Kelmar
