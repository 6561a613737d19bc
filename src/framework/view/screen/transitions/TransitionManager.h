#pragma once
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/screen/transitions/ScreenTransition.h"

namespace Orvik::View::Screen::Transitions {

struct TransitionPreset {  // the transition between two screens; FromScreen is empty if no screen was active
    static void Describe(Engine::TypeBuilder<TransitionPreset>& type);
    std::string FromScreen, ToScreen;
    bool _waitForUnloadBeforeLoad = false;
    int _waitFramesAfterLoad = 0;  // ignored if _transition is set
    Engine::Ref<AScreenTransition> _transition;
};

class DefaultTransitionScreenChangeController : public AScreenChangeController {
public:
    using AScreenChangeController::AScreenChangeController;
    Engine::Routine Run(std::string nextScreenName, ScreenParams parameters) override;
    void Clear() override;
    Engine::Ref<AScreenTransition> ScreenTransition;

private:
    Engine::Routine AnimateAndReplaceOldScreen();
};

// Chooses the transition for each screen change: the first of the TransitionPresets that matches both screens. If no preset matches,
// DefaultTransition is used, provided that UseDefaultTransition is true.
class TransitionManager : public Core::AServiceManager<IScreenTransitionManager>, public virtual IScreenTransitionManager {
public:
    static void Describe(Engine::TypeBuilder<TransitionManager>& type);
    Preset PrepareTransition(const std::string& oldScreen, const std::string& newScreen) override;
    AScreenChangeController* GetCustomController(ScreenManager& manager) override;

private:
    void DestroyPreviousTransition();

    bool UseDefaultTransition = false;
    TransitionPreset DefaultTransition;  // FromScreen and ToScreen of the default transition are ignored
    std::vector<TransitionPreset> TransitionPresets;

    Engine::Ref<AScreenTransition> _currentTransition;  // copy of the transition asset for the last screen change; may be null
    bool _waitForUnloadBeforeLoad = false;
    std::unique_ptr<DefaultTransitionScreenChangeController> _defaultController;
};

}  // namespace Orvik::View::Screen::Transitions
