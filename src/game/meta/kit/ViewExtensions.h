#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/currency/overlay/DynamicCurrencyOverlay.h"

namespace Orvik::View::Window {
class WindowDefinition;
}
namespace Kelmar::UI {
class APopupMessageController;
}

namespace Kelmar {

// What all screens and windows of the game share: the currency bars above them, pop-up messages and the loading overlay.
class ViewExtensions : public Orvik::Core::AServiceManager<ViewExtensions> {
public:
    using ACurrencyOverlay = Orvik::CurrencySystem::Overlay::ACurrencyOverlay;
    static void Describe(Engine::TypeBuilder<ViewExtensions>& type);

    ACurrencyOverlay* CurrencyOverlay() const { return _CurrencyOverlay.Get(); }
    void SetRequiredCurrencies(const ACurrencyOverlay::CurrencyList& currencies);  // shows the bars of exactly these currencies
    void WillRequireCurrencies(const ACurrencyOverlay::CurrencyList& currencies);  // hides all other bars; called while a window opens

    // Returns true if the displayed balance covers the price, so that the player never pays with money that he has not seen arrive. If the
    // balance is too low, all money that is still flying to the currency bars lands at once first.
    static bool EnsureDisplayedBalanceCovers(const Orvik::CurrencySystem::ICurrencyAmount& price);

    void OpenCurrencyShopWindow();  // does nothing if the window is already open

    // Queues the message behind other pop-ups. During a level, it is only queued when the next level has been initialized.
    template <class TController> void ShowPopupMessage(Engine::Ref<TController> messageTemplate, typename TController::Context context) {
        ShowInMenu(messageTemplate, [context = std::move(context)](UI::APopupMessageController& message) {
            static_cast<TController&>(message).Initialize(context);
        });
    }

    // The overlay stays visible until each caller has hidden it or has been destroyed.
    void ShowLoadingOverlay(Engine::Ref<Engine::Object> caller);
    void HideLoadingOverlay(Engine::Ref<Engine::Object> caller);

protected:
    void OnStart() override { SetRequiredCurrencies({}); }
    void OnFrame() override {
        if (!_loadingOverlayCallers.empty()) HideLoadingOverlay({});  // removes destroyed callers: their Refs equal a null Ref
    }

private:
    using Initializer = Engine::Callback<void(UI::APopupMessageController&)>;
    void ShowInMenu(Engine::Ref<UI::APopupMessageController> messageTemplate, Initializer initialize);

    Engine::Ref<Orvik::View::Window::WindowDefinition> _CurrencyShopWindowDefinition;
    Engine::Ref<ACurrencyOverlay> _CurrencyOverlay;  // may be null
    Engine::Ref<Engine::Transform> _PopupMessageRoot;
    Engine::Ref<Engine::SceneObject> _LoadingOverlay;  // may be null
    std::vector<Engine::Ref<Engine::Object>> _loadingOverlayCallers;
};

}  // namespace Kelmar
