#include "framework/RegisterFramework.h"
#include "framework/currency/definitions/CurrencySkin.h"

using namespace Engine;

namespace Orvik {

void RegisterCurrencyTypes() {
    using namespace CurrencySystem::Definitions;
    RegisterType<CurrencyColorID>();
    RegisterType<CurrencySpriteID>();
    RegisterType<CurrencySpriteNameID>();
    RegisterType<CurrencySkin>();
}

}  // namespace Orvik
