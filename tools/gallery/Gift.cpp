#include "tools/gallery/Gift.h"

#include "framework/currency/manager/CurrencyManager.h"

using namespace Engine;
using namespace Orvik::CurrencySystem;

void Gift::Describe(TypeBuilder<Gift>& type) {
    type.Base<Component>().Field<&Gift::_Currency>("_Currency").Field<&Gift::_Amount>("_Amount").Field<&Gift::_Delay>("_Delay");
}

void Gift::OnStart() {
    auto* manager = Orvik::Core::AGame::Service<Global::ICurrencyManager>();
    manager->AddCurrencySilent(CurrencyAmountInt(_Currency, _Amount))->Animate(*this, _Delay);
}
