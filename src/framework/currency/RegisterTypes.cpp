#include "framework/RegisterFramework.h"
#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/currency/manager/CurrencyManager.h"

using namespace Engine;

namespace Orvik {

void RegisterCurrencyTypes() {
    using namespace CurrencySystem::Definitions;
    RegisterType<CurrencyColorID>();
    RegisterType<CurrencySpriteID>();
    RegisterType<CurrencySpriteNameID>();
    RegisterType<CurrencySkin>();
    RegisterType<CurrencyDefinitionInt>();
    RegisterType<CurrencyDefinitionDouble>();
    RegisterType<CurrencyDefinitions>();
    RegisterType<CurrencySystem::CurrencyAmountInt>();
    RegisterType<CurrencySystem::CurrencyAmountDouble>();
    RegisterType<CurrencySystem::Pockets::CurrencyPocketIntSO>();
    RegisterType<CurrencySystem::Pockets::CurrencyPocketDoubleSO>();
    RegisterType<CurrencySystem::Global::CurrencyManager>();
}

}  // namespace Orvik
