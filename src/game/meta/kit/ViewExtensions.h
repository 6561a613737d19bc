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

// What the game's screens and windows share above themselves.
class ViewExtensions : public Orvik::Core::AServiceManager<ViewExtensions> {
public:
    using ACurrencyOverlay = Orvik::CurrencySystem::Overlay::ACurrencyOverlay;
    static void Describe(Engine::TypeBuilder<ViewExtensions>& type);

    ACurrencyOverlay* CurrencyOverlay() const { return _CurrencyOverlay.Get(); }
    void SetRequiredCurrencies(const ACurrencyOverlay::CurrencyList& currencies);  // just these have their bars
    void WillRequireCurrencies(const ACurrencyOverlay::CurrencyList& currencies);  // soon: the other bars may go

    // Nobody pays with money that he has not seen arrive: what still flies to its bar lands for it.
    static bool HasArrived(const Orvik::CurrencySystem::ICurrencyAmount& price);

    void OpenCurrencyShopWindow();  // unless it is open

    // In turn with the others. While a level is played it waits for the next one to stand.
    template <class TController> void ShowPopupMessage(Engine::Ref<TController> messageTemplate, typename TController::Context context) {
        ShowInMenu(messageTemplate, [context = std::move(context)](UI::APopupMessageController& message) {
            static_cast<TController&>(message).Initialize(context);
        });
    }

    // Something takes its time. The overlay stays until everybody who asked for it is done or gone.
    void ShowLoadingOverlay(Engine::Ref<Engine::Object> caller);
    void HideLoadingOverlay(Engine::Ref<Engine::Object> caller);

protected:
    void OnStart() override { SetRequiredCurrencies({}); }
    void OnFrame() override {
        if (!_loadingOverlayCallers.empty()) HideLoadingOverlay({});  // those who are gone
    }

private:
    using Preparation = Engine::Callback<void(UI::APopupMessageController&)>;
    void ShowInMenu(Engine::Ref<UI::APopupMessageController> messageTemplate, Preparation initialize);

    Engine::Ref<Orvik::View::Window::WindowDefinition> _CurrencyShopWindowDefinition;
    Engine::Ref<ACurrencyOverlay> _CurrencyOverlay;  // may be none
    Engine::Ref<Engine::Transform> _PopupMessageRoot;
    Engine::Ref<Engine::SceneObject> _LoadingOverlay;  // may be none
    std::vector<Engine::Ref<Engine::Object>> _loadingOverlayCallers;
};

}  // namespace Kelmar
