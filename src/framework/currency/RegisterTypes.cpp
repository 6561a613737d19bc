#include "framework/RegisterFramework.h"
#include "framework/currency/definitions/CurrencyAmount.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/currency/view/CurrencyController.h"
#include "framework/currency/view/CurrencyDisplay.h"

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
    using namespace CurrencySystem::View;
    RegisterType<Formatters::SimpleCurrencyFormatter>();
    RegisterType<Formatters::SimpleLetterSuffixedCurrencyFormatter>();
    RegisterType<CurrencyDefinitionDisplay>();
    RegisterType<CurrencyDisplay>();
    RegisterType<CurrencyDisplayWithTotalAmount>();
    RegisterType<CurrencyController>();
    RegisterType<GlobalCurrencyController>();
    RegisterType<CurrencyDisplayPunch>();
    RegisterType<CurrencyControllerChangeSound>();
    using namespace LocalizationUtils::UniversalTranslation::CurrencySystem;
    RegisterType<UTCurrencyAmountParamSOPreset>();
    RegisterType<CurrencyAmountLocalizeParam>();
    RegisterType<CurrencyParam>();
}

}  // namespace Orvik
