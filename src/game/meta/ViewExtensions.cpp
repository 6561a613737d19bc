#include "game/meta/ViewExtensions.h"

using namespace Engine;

namespace Kelmar {

void ViewExtensions::Describe(TypeBuilder<ViewExtensions>& type) {
    type.Base<AServiceManager>().Field<&ViewExtensions::_CurrencyOverlay>("_CurrencyOverlay");
}
void ViewExtensions::SetRequiredCurrencies(const ACurrencyOverlay::CurrencyList& currencies) {
    if (_CurrencyOverlay) _CurrencyOverlay->SetWindowCurrencies(currencies);
}
void ViewExtensions::WillRequireCurrencies(const ACurrencyOverlay::CurrencyList& currencies) {
    if (_CurrencyOverlay) _CurrencyOverlay->WillRequireCurrencies(currencies);
}

}  // namespace Kelmar
