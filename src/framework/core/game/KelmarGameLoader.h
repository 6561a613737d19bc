#pragma once
#include <string>

#include "framework/core/GameLoaderOrdered.h"
#include "framework/core/LoadingRoutine.h"

namespace Kelmar {

// The start-up ends with the first screen.
class KelmarGameLoader : public Orvik::Core::GameLoaderOrdered {
public:
    static void Describe(Engine::TypeBuilder<KelmarGameLoader>& type);

protected:
    Engine::Routine OnLoadEnding() override;  // the screens are preloaded, unless they were
    void OnLoadCompleted() override;

private:
    std::string _InitialScreen = "Level";
};

// The same as a piece of the load order, for a start with another loader. Beside the one above it would open the screen too early.
class GameLoadFinalization : public Engine::Component, public virtual Orvik::Core::IHasLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<GameLoadFinalization>& type);
    Engine::Routine LoadingRoutine() override;
    float GetLoadingProgress() const override;

private:
    std::string _InitialScreen = "Level";
};

}  // namespace Kelmar
