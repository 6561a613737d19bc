#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/currency/overlay/DynamicCurrencyOverlay.h"

namespace Kelmar {

// What the game's screens and windows share above themselves.
class ViewExtensions : public Orvik::Core::AServiceManager<ViewExtensions> {
public:
    using ACurrencyOverlay = Orvik::CurrencySystem::Overlay::ACurrencyOverlay;
    static void Describe(Engine::TypeBuilder<ViewExtensions>& type);

    ACurrencyOverlay* CurrencyOverlay() const { return _CurrencyOverlay.Get(); }
    void SetRequiredCurrencies(const ACurrencyOverlay::CurrencyList& currencies);  // just these have their bars
    void WillRequireCurrencies(const ACurrencyOverlay::CurrencyList& currencies);  // soon: the other bars may go

private:
    Engine::Ref<ACurrencyOverlay> _CurrencyOverlay;  // may be none
};

}  // namespace Kelmar
