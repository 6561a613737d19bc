#include "framework/view/screen/transitions/TransitionManager.h"

#include "engine/content/Content.h"
#include "engine/platform/Application.h"

using namespace Engine;

namespace Orvik::View::Screen::Transitions {

void TransitionPreset::Describe(TypeBuilder<TransitionPreset>& type) {
    type.Field<&TransitionPreset::FromScreen>("FromScreen")
        .Field<&TransitionPreset::ToScreen>("ToScreen")
        .Field<&TransitionPreset::_waitForUnloadBeforeLoad>("_waitForUnloadBeforeLoad")
        .Field<&TransitionPreset::_waitFramesAfterLoad>("_waitFramesAfterLoad")
        .Field<&TransitionPreset::_transition>("_transition");
}
void TransitionManager::Describe(TypeBuilder<TransitionManager>& type) {
    type.Base<AServiceManager<IScreenTransitionManager>>()
        .Field<&TransitionManager::UseDefaultTransition>("UseDefaultTransition")
        .Field<&TransitionManager::DefaultTransition>("DefaultTransition")
        .Field<&TransitionManager::TransitionPresets>("TransitionPresets");
}

// ---- Choosing

static const TransitionPreset* FindPreset(const std::vector<TransitionPreset>& presets, const std::string& oldScreen,
                                          const std::string& newScreen) {
    for (const TransitionPreset& preset : presets)
        if (preset.FromScreen == oldScreen && preset.ToScreen == newScreen) return &preset;
    return nullptr;
}

IScreenTransitionManager::Preset TransitionManager::PrepareTransition(const std::string& oldScreen, const std::string& newScreen) {
    const TransitionPreset* preset = FindPreset(TransitionPresets, oldScreen, newScreen);
    if (!preset && UseDefaultTransition) preset = &DefaultTransition;

    DestroyPreviousTransition();
    _waitForUnloadBeforeLoad = preset && preset->_waitForUnloadBeforeLoad;
    if (!preset) return {};

    // A transition stores its state in members, so each screen change uses its own copy of the asset.
    if (preset->_transition) _currentTransition = &Content::MakeCopy(*preset->_transition);
    return {preset->_waitForUnloadBeforeLoad, preset->_waitFramesAfterLoad};
}

void TransitionManager::DestroyPreviousTransition() {
    const Ref<AScreenTransition> previousTransition = std::exchange(_currentTransition, {});
    DestroyNow(previousTransition);
}

AScreenChangeController* TransitionManager::GetCustomController(ScreenManager& manager) {
    if (!_currentTransition) return nullptr;
    if (!_defaultController) _defaultController = std::make_unique<DefaultTransitionScreenChangeController>(manager);
    _defaultController->ScreenTransition = _currentTransition;
    _defaultController->WaitForUnloadBeforeLoad = _waitForUnloadBeforeLoad;
    return _defaultController.get();
}

// ---- Changing

// The first frame of the new screen can take long. Then the time step of the next frame is large and would make the animation jump. So the
// animation starts one frame later.
static Routine WaitForFirstFrames() {
    co_await NextFrame();
    Application::SkipWaitForNextFrame();
    co_await NextFrame();
}

Routine DefaultTransitionScreenChangeController::Run(std::string nextScreenName, ScreenParams parameters) {
    InitializeController(std::move(nextScreenName));
    NotifyActiveScreenOfClosing();
    co_await ScreenTransition->OnOldScreenClosing(OldScreen);
    ScreenTransition->EnableTransitionOverlay();

    co_await LoadOrReloadScreen();
    const bool isNewScreenLoaded = CheckNewScreenValid();
    if (!isNewScreenLoaded) co_return;

    InitializeNewScreen(parameters);
    co_await WaitForFirstFrames();
    DispatchScreenChangingSignal();
    co_await ScreenTransition->OnNewScreenLoaded(NewScreen);
    co_await AnimateAndReplaceOldScreen();
}

// Some transitions animate both screens. For all others, the old screen is closed before the animation.
Routine DefaultTransitionScreenChangeController::AnimateAndReplaceOldScreen() {
    if (ScreenTransition->DisposeOldScreenBeforeAnimation()) {
        ReplaceOldScreen();
        co_await ScreenTransition->Animate();
    } else {
        co_await ScreenTransition->Animate();
        ReplaceOldScreen();
    }
}

void DefaultTransitionScreenChangeController::Clear() {
    AScreenChangeController::Clear();
    const Ref<AScreenTransition> finishedTransition = std::exchange(ScreenTransition, {});
    if (finishedTransition) finishedTransition->Cleanup();
}

}  // namespace Orvik::View::Screen::Transitions
