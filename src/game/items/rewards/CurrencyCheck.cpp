#include "game/items/rewards/CurrencyCheck.h"

#include <set>

#include "engine/content/Content.h"
#include "engine/content/ContentWalk.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/currency/overlay/DynamicCurrencyOverlay.h"
#include "game/items/rewards/PurchasePrice.h"

using namespace Engine;

namespace Kelmar::Rewards {
namespace {

using Currency = Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>;

bool HasCurrencyBar(const Currency& currency) {
    const auto overlay = Content::Load<Orvik::CurrencySystem::Overlay::DynamicCurrencyOverlay>("Hud/CurrencyOverlay");
    if (!overlay) return false;
    bool hasBar = false;
    ForEachValue<Currency>(*overlay, [&](const Currency& currencyOfBar) {
        if (currencyOfBar == currency) hasBar = true;
    });
    return hasBar;
}

// Each currency of a price needs a bar that shows the player's balance.
void CheckPrices(const Object& object, std::vector<std::string>& errors) {
    std::set<std::string> currenciesWithoutBar;
    const auto checkCurrencyBar = [&](const Currency& currency) {
        if (currency && !HasCurrencyBar(currency)) currenciesWithoutBar.insert(currency->Name());
    };
    ForEachValue<Orvik::CurrencySystem::CurrencyAmountInt>(object,
                                                           [&](const auto& price) { checkCurrencyBar(price.CurrencyDefinition()); });

    // An IncrementalPrice contains no CurrencyAmountInt. It stores the currency separately from the numbers.
    if (Cast<IncrementalPrice>(&object)) ForEachValue<Currency>(object, checkCurrencyBar);

    for (const std::string& name : currenciesWithoutBar)
        errors.push_back("nobody can pay in '" + name + "', which has no bar in Hud/CurrencyOverlay");
}

}  // namespace

void CheckCurrencies(const Object& object, std::vector<std::string>& errors) {
    const auto* currency = Cast<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>(&object);
    if (currency && currency->CurrencySkin()->CurrencyTitle().empty())
        errors.emplace_back("the currency has no skin; its \"_currencySkin\" needs a line in Skins/Kelmar");
    CheckPrices(object, errors);
}

}  // namespace Kelmar::Rewards
