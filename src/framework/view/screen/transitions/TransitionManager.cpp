#include "framework/view/screen/transitions/TransitionManager.h"

#include <algorithm>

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

IScreenTransitionManager::Preset TransitionManager::PrepareTransition(const std::string& oldScreen, const std::string& newScreen) {
    const auto preset = std::ranges::find_if(TransitionPresets, [&](const TransitionPreset& candidate) {
        return candidate.FromScreen == oldScreen && candidate.ToScreen == newScreen;
    });
    const TransitionPreset* chosen = UseDefaultTransition ? &DefaultTransition : nullptr;
    if (preset != TransitionPresets.end()) chosen = &*preset;

    DestroyNow(std::exchange(_currentTransition, {}));
    _waitForUnloadBeforeLoad = chosen && chosen->_waitForUnloadBeforeLoad;
    if (!chosen) return {};
    if (chosen->_transition) _currentTransition = &Content::MakeCopy(*chosen->_transition);
    return {chosen->_waitForUnloadBeforeLoad, chosen->_waitFramesAfterLoad};
}

AScreenChangeController* TransitionManager::GetCustomController(ScreenManager& manager) {
    if (!_currentTransition) return nullptr;
    if (!_defaultController) _defaultController = std::make_unique<DefaultTransitionScreenChangeController>(manager);
    _defaultController->ScreenTransition = _currentTransition;
    _defaultController->WaitForUnloadBeforeLoad = _waitForUnloadBeforeLoad;
    return _defaultController.get();
}

// ---- Changing

Routine DefaultTransitionScreenChangeController::Run(std::string nextScreenName, ScreenParams parameters) {
    InitializeController(std::move(nextScreenName));
    NotifyActiveScreenOfClosing();
    co_await ScreenTransition->OnOldScreenClosing(OldScreen);
    ScreenTransition->EnableTransitionOverlay();
    if (_manager.CurrentScreenID() == NextScreenName) {
        co_await ReloadScreen();
    } else {
        if (WaitForUnloadBeforeLoad) co_await UnloadOldScreenWait();
        co_await LoadNewScreen();
    }
    if (!CheckNewScreenValid()) co_return;

    InitializeNewScreen(parameters);
    // Rendering the new screen for the first time takes long. The animation starts a frame later, so that it does not skip this time.
    co_await NextFrame();
    Application::SkipWaitForNextFrame();
    co_await NextFrame();
    DispatchScreenChangingSignal();
    co_await ScreenTransition->OnNewScreenLoaded(NewScreen);
    const bool disposesFirst = ScreenTransition->DisposeOldScreenBeforeAnimation();
    if (!disposesFirst) co_await ScreenTransition->Animate();
    if (!WaitForUnloadBeforeLoad) UnloadOldScreen();
    ActivateNewScreen();
    if (disposesFirst) co_await ScreenTransition->Animate();
}

void DefaultTransitionScreenChangeController::Clear() {
    AScreenChangeController::Clear();
    if (const Ref<AScreenTransition> transition = std::exchange(ScreenTransition, {})) transition->Cleanup();
}

}  // namespace Orvik::View::Screen::Transitions
