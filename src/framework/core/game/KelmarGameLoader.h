#pragma once
#include <string>

#include "framework/core/GameLoaderOrdered.h"
#include "framework/core/LoadingRoutine.h"

namespace Kelmar {

// The start-up loader of this game. At the end it preloads the screens and opens the first one.
class KelmarGameLoader : public Orvik::Core::GameLoaderOrdered {
public:
    static void Describe(Engine::TypeBuilder<KelmarGameLoader>& type);

protected:
    Engine::Routine OnLoadEnding() override;  // preloads the screens, unless the load order has done so
    void OnLoadCompleted() override;

private:
    std::string _InitialScreen = "Level";
};

// Does the same as an item of the load order, for games that use another loader. Together with KelmarGameLoader it would open the first
// screen too early.
class GameLoadFinalization : public Engine::Component, public virtual Orvik::Core::IHasLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<GameLoadFinalization>& type);
    Engine::Routine LoadingRoutine() override;
    float GetLoadingProgress() const override;

private:
    std::string _InitialScreen = "Level";
};

}  // namespace Kelmar
