#include "game/meta/kit/ViewExtensions.h"

#include <algorithm>

#include "engine/scene/Instantiate.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/meta/kit/messages/PopupMessage.h"

using namespace Engine;

namespace Kelmar {

void ViewExtensions::Describe(TypeBuilder<ViewExtensions>& type) {
    type.Base<AServiceManager>()
        .Field<&ViewExtensions::_CurrencyShopWindowDefinition>("_CurrencyShopWindowDefinition")
        .Field<&ViewExtensions::_CurrencyOverlay>("_CurrencyOverlay")
        .Field<&ViewExtensions::_PopupMessageRoot>("_PopupMessageRoot")
        .Field<&ViewExtensions::_LoadingOverlay>("_LoadingOverlay");
}
void ViewExtensions::SetRequiredCurrencies(const ACurrencyOverlay::CurrencyList& currencies) {
    if (_CurrencyOverlay) _CurrencyOverlay->SetWindowCurrencies(currencies);
}
void ViewExtensions::WillRequireCurrencies(const ACurrencyOverlay::CurrencyList& currencies) {
    if (_CurrencyOverlay) _CurrencyOverlay->WillRequireCurrencies(currencies);
}
bool ViewExtensions::EnsureDisplayedBalanceCovers(const Orvik::CurrencySystem::ICurrencyAmount& price) {
    auto& currencies = Orvik::Core::AGame::RequiredService<Orvik::CurrencySystem::Global::ICurrencyManager>();
    if (currencies.HasEnoughCurrencyDisplayValue(price)) return true;
    const auto* views = Orvik::Core::AGame::Service<ViewExtensions>();
    if (views && views->_CurrencyOverlay) views->_CurrencyOverlay->FinishGainAnimations();
    return currencies.HasEnoughCurrencyDisplayValue(price);
}
void ViewExtensions::OpenCurrencyShopWindow() {
    auto& windows = Orvik::Core::AGame::RequiredService<Orvik::View::Window::WindowManager>();
    if (!windows.IsWindowOpened(_CurrencyShopWindowDefinition)) windows.OpenWindowOnRoot(_CurrencyShopWindowDefinition);
}

void ViewExtensions::ShowPopupMessageOutsideGameplay(Ref<UI::APopupMessageController> messageTemplate, Initializer initialize) {
    auto* gameplay = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    const bool isLevelInProgress = gameplay && gameplay->IsGameplayInProgress();
    if (!isLevelInProgress) {
        CreatePopupMessage(messageTemplate, initialize);
        return;
    }

    // The message must not disturb the running level, so it waits until the next level has been initialized.
    const auto createMessage = [this, messageTemplate, initialize] { CreatePopupMessage(messageTemplate, initialize); };
    gameplay->SignalLevelInitialized.AddOnce({this, createMessage}, Orvik::Utils::CallbackPriority::LowPriority);
}
void ViewExtensions::CreatePopupMessage(Ref<UI::APopupMessageController> messageTemplate, const Initializer& initialize) {
    UI::APopupMessageController& message = *Instantiate(messageTemplate, _PopupMessageRoot);
    initialize(message);
    message.CompletedSignal.AddListener({&message, [&message] { Destroy(&message.GetSceneObject()); }});
}

void ViewExtensions::ShowLoadingOverlay(Ref<Object> caller) {
    if (std::ranges::count(_loadingOverlayCallers, caller) > 0) return;
    _loadingOverlayCallers.push_back(caller);
    if (_LoadingOverlay) _LoadingOverlay->SetActive(true);
}
void ViewExtensions::HideLoadingOverlay(Ref<Object> caller) {
    const bool isRemoved = std::erase(_loadingOverlayCallers, caller) > 0;
    if (isRemoved && _loadingOverlayCallers.empty() && _LoadingOverlay) _LoadingOverlay->SetActive(false);
}
void ViewExtensions::OnFrame() {
    if (_loadingOverlayCallers.empty()) return;

    // Remove callers that have been destroyed. A Ref to a destroyed object equals a null Ref.
    const Ref<Object> destroyedCaller;
    HideLoadingOverlay(destroyedCaller);
}

}  // namespace Kelmar
