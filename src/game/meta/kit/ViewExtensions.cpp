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
    const auto* views = Orvik::Core::AGame::Service<ViewExtensions>();
    if (!currencies.HasEnoughCurrencyDisplayValue(price) && views && views->_CurrencyOverlay)
        views->_CurrencyOverlay->FinishGainAnimations();
    return currencies.HasEnoughCurrencyDisplayValue(price);
}
void ViewExtensions::OpenCurrencyShopWindow() {
    auto& windows = Orvik::Core::AGame::RequiredService<Orvik::View::Window::WindowManager>();
    if (!windows.IsWindowOpened(_CurrencyShopWindowDefinition)) windows.OpenWindowOnRoot(_CurrencyShopWindowDefinition);
}

void ViewExtensions::ShowInMenu(Ref<UI::APopupMessageController> messageTemplate, Initializer initialize) {
    const Callback<void()> show(this, [this, messageTemplate, initialize] {
        UI::APopupMessageController& message = *Instantiate(messageTemplate, _PopupMessageRoot);
        initialize(message);
        message.CompletedSignal.AddListener({&message, [&message] { Destroy(&message.GetSceneObject()); }});
    });
    auto* gameplay = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    if (gameplay && gameplay->IsGameplayInProgress())
        gameplay->SignalLevelInitialized.AddOnce(show, Orvik::Utils::CallbackPriority::LowPriority);
    else
        show();
}

void ViewExtensions::ShowLoadingOverlay(Ref<Object> caller) {
    if (std::ranges::count(_loadingOverlayCallers, caller) > 0) return;
    _loadingOverlayCallers.push_back(caller);
    if (_LoadingOverlay) _LoadingOverlay->SetActive(true);
}
void ViewExtensions::HideLoadingOverlay(Ref<Object> caller) {
    if (std::erase(_loadingOverlayCallers, caller) > 0 && _loadingOverlayCallers.empty() && _LoadingOverlay)
        _LoadingOverlay->SetActive(false);
}

}  // namespace Kelmar
