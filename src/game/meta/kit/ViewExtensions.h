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

// Service for user interface elements that all screens and windows share: currency bars, the currency shop, pop-up messages and the loading
// overlay.
class ViewExtensions : public Orvik::Core::AServiceManager<ViewExtensions> {
public:
    using ACurrencyOverlay = Orvik::CurrencySystem::Overlay::ACurrencyOverlay;
    static void Describe(Engine::TypeBuilder<ViewExtensions>& type);

    ACurrencyOverlay* CurrencyOverlay() const { return _CurrencyOverlay.Get(); }
    // Shows the bars of `currencies` and hides all other bars.
    void SetRequiredCurrencies(const ACurrencyOverlay::CurrencyList& currencies);
    // Called while a window is opening: hides the bars that the window does not need. When the window is open, SetRequiredCurrencies()
    // shows the others.
    void WillRequireCurrencies(const ACurrencyOverlay::CurrencyList& currencies);

    // Returns true if the currency bars display enough money to pay the price. If necessary, coins and gems that are still flying to the
    // bars arrive immediately.
    static bool EnsureDisplayedBalanceCovers(const Orvik::CurrencySystem::ICurrencyAmount& price);

    void OpenCurrencyShopWindow();  // does nothing if the window is already open

    // Queues the message behind other pop-ups. If a level is being played, the message is not queued until the next level has been built.
    template <class TController> void ShowPopupMessage(Engine::Ref<TController> messageTemplate, typename TController::Context context) {
        const auto initialize = [context = std::move(context)](UI::APopupMessageController& message) {
            static_cast<TController&>(message).Initialize(context);
        };
        ShowPopupMessageOutsideGameplay(messageTemplate, initialize);
    }

    // The overlay disappears when all callers of ShowLoadingOverlay() have called HideLoadingOverlay() or have been destroyed.
    void ShowLoadingOverlay(Engine::Ref<Engine::Object> caller);
    void HideLoadingOverlay(Engine::Ref<Engine::Object> caller);

protected:
    void OnStart() override { SetRequiredCurrencies({}); }
    void OnFrame() override;

private:
    using Initializer = Engine::Callback<void(UI::APopupMessageController&)>;
    void ShowPopupMessageOutsideGameplay(Engine::Ref<UI::APopupMessageController> messageTemplate, Initializer initialize);
    void CreatePopupMessage(Engine::Ref<UI::APopupMessageController> messageTemplate, const Initializer& initialize);

    Engine::Ref<Orvik::View::Window::WindowDefinition> _CurrencyShopWindowDefinition;
    Engine::Ref<ACurrencyOverlay> _CurrencyOverlay;  // may be null
    Engine::Ref<Engine::Transform> _PopupMessageRoot;
    Engine::Ref<Engine::SceneObject> _LoadingOverlay;  // may be null
    std::vector<Engine::Ref<Engine::Object>> _loadingOverlayCallers;
};

}  // namespace Kelmar
