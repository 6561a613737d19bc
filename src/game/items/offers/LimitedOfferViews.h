#pragma once
#include "game/items/offers/LimitedOffers.h"
#include "game/meta/kit/ModularWindow.h"
#include "game/meta/kit/slides/SlideTriggers.h"

namespace Engine {
class Button;
}
namespace Orvik::CurrencySystem::View {
class CurrencyDisplay;
}
namespace Orvik::LocalizationUtils {
class SingleStringParam;
}

namespace Kelmar::Entities::LimitedOffers {
using Orvik::CurrencySystem::View::CurrencyDisplay;

class LimitedOfferButton : public Orvik::View::AViewBehaviour {  // shows the amount and the remaining time of the current offer
public:
    static void Describe(Engine::TypeBuilder<LimitedOfferButton>& type);

protected:
    void OnWake() override;
    void OnShow() override;

private:
    void OnOfferStateChanged(bool) { UpdateDisplay(); }
    void UpdateDisplay();

    Engine::Ref<CurrencyDisplay> _CurrencyDisplay;                    // optional
    Engine::Ref<Orvik::Timer::BaseTimerController> _TimerController;  // optional
    Engine::Ref<LimitedOfferManager> _limitedOfferManager;
};

class LimitedOfferAutoSlide : public UI::AutoSlideByGameState {  // shows the panel only while the player can take an offer
public:
    static void Describe(Engine::TypeBuilder<LimitedOfferAutoSlide>& type) { type.Base<AutoSlideByGameState>(); }

protected:
    void OnWake() override;
    bool IsActive() const override;

private:
    void OnOfferStateChanged(bool) { UpdateState(); }

    Engine::Ref<LimitedOfferManager> _limitedOfferManager;
};

class LimitedOfferWindowController : public BaseKelmarWindowController {
public:
    static constexpr std::string_view VALUE_PARAM = "Value";  // name of the subtitle's parameter
    static void Describe(Engine::TypeBuilder<LimitedOfferWindowController>& type);
    void PrepareToOpenWindow(const Engine::Value& context) override;
    void OnWindowOpening() override;  // closes the window if no offer is running

protected:
    void OnShow() override;

private:
    void OnTakeClicked();
    void OnOfferStateChanged(bool hasStarted);

    Engine::Ref<Orvik::LocalizationUtils::SingleStringParam> _SubtitleParam;
    Engine::Ref<CurrencyDisplay> _CurrencyDisplay;
    Engine::Ref<Orvik::Timer::BaseTimerController> _TimerController;
    Engine::Ref<Engine::Button> _TakeButton;
    LimitedOfferDefinition::Ptr _offerDefinition;
    Engine::Ref<LimitedOfferManager> _limitedOfferManager;
};

}  // namespace Kelmar::Entities::LimitedOffers
