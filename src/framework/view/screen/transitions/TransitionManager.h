#pragma once
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/screen/transitions/ScreenTransition.h"

namespace Orvik::View::Screen::Transitions {

struct TransitionPreset {  // for one pair of screens; the old one is empty for the first change
    static void Describe(Engine::TypeBuilder<TransitionPreset>& type);
    std::string FromScreen, ToScreen;
    bool _waitForUnloadBeforeLoad = false;
    int _waitFramesAfterLoad = 0;
    Engine::Ref<AScreenTransition> _transition;
};

class DefaultTransitionScreenChangeController : public AScreenChangeController {  // a change with a transition around it
public:
    using AScreenChangeController::AScreenChangeController;
    Engine::Routine Run(std::string nextScreenName, ScreenParams parameters) override;
    void Clear() override;
    Engine::Ref<AScreenTransition> ScreenTransition;
};

// Chooses the transition of each change: the first preset for its two screens, else the default, if that is switched on.
class TransitionManager : public Core::AServiceManager<IScreenTransitionManager>, public virtual IScreenTransitionManager {
public:
    static void Describe(Engine::TypeBuilder<TransitionManager>& type);
    Preset PrepareTransition(const std::string& oldScreen, const std::string& newScreen) override;
    AScreenChangeController* GetCustomController(ScreenManager& manager) override;

private:
    bool UseDefaultTransition = false;
    TransitionPreset DefaultTransition;  // its screens are not compared
    std::vector<TransitionPreset> TransitionPresets;

    Engine::Ref<AScreenTransition> _currentTransition;  // the copy for the present change
    bool _waitForUnloadBeforeLoad = false;
    std::unique_ptr<DefaultTransitionScreenChangeController> _defaultController;
};

}  // namespace Orvik::View::Screen::Transitions
