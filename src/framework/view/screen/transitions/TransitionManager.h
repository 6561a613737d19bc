#pragma once
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/screen/transitions/ScreenTransition.h"

namespace Orvik::View::Screen::Transitions {

struct TransitionPreset {  // for one pair of screens; FromScreen is empty for the first screen of the game
    static void Describe(Engine::TypeBuilder<TransitionPreset>& type);
    std::string FromScreen, ToScreen;
    bool _waitForUnloadBeforeLoad = false;
    int _waitFramesAfterLoad = 0;  // has no effect if there is a _transition
    Engine::Ref<AScreenTransition> _transition;
};

class DefaultTransitionScreenChangeController : public AScreenChangeController {  // a screen change with a transition
public:
    using AScreenChangeController::AScreenChangeController;
    Engine::Routine Run(std::string nextScreenName, ScreenParams parameters) override;
    void Clear() override;
    Engine::Ref<AScreenTransition> ScreenTransition;
};

// Chooses the transition for each screen change: the first preset for the two screens or, if there is none and UseDefaultTransition is set,
// DefaultTransition.
class TransitionManager : public Core::AServiceManager<IScreenTransitionManager>, public virtual IScreenTransitionManager {
public:
    static void Describe(Engine::TypeBuilder<TransitionManager>& type);
    Preset PrepareTransition(const std::string& oldScreen, const std::string& newScreen) override;
    AScreenChangeController* GetCustomController(ScreenManager& manager) override;

private:
    bool UseDefaultTransition = false;
    TransitionPreset DefaultTransition;  // its FromScreen and ToScreen are ignored
    std::vector<TransitionPreset> TransitionPresets;

    Engine::Ref<AScreenTransition> _currentTransition;  // a copy of the asset, for one change
    bool _waitForUnloadBeforeLoad = false;
    std::unique_ptr<DefaultTransitionScreenChangeController> _defaultController;
};

}  // namespace Orvik::View::Screen::Transitions
