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

bool HasBar(const Currency& currency) {
    bool hasBar = false;
    if (const auto overlay = Content::Load<Orvik::CurrencySystem::Overlay::DynamicCurrencyOverlay>("Hud/CurrencyOverlay"))
        ForEachValue<Currency>(*overlay, [&](const Currency& shown) { hasBar |= shown == currency; });
    return hasBar;
}

}  // namespace

void CheckCurrencies(const Object& object, std::vector<std::string>& errors) {
    const auto* definition = Cast<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>(&object);
    if (definition && definition->CurrencySkin()->CurrencyTitle().empty())
        errors.emplace_back("the currency has no skin; its \"_currencySkin\" needs a line in Skins/Kelmar");

    std::set<std::string> currenciesWithoutBar;
    const auto check = [&](const Currency& currency) {
        if (currency && !HasBar(currency)) currenciesWithoutBar.insert(currency->Name());
    };
    ForEachValue<Orvik::CurrencySystem::CurrencyAmountInt>(object, [&](const auto& price) { check(price.CurrencyDefinition()); });
    if (Cast<IncrementalPrice>(&object)) ForEachValue<Currency>(object, check);
    for (const std::string& name : currenciesWithoutBar)
        errors.push_back("nobody can pay in '" + name + "', which has no bar in Hud/CurrencyOverlay");
}

}  // namespace Kelmar::Rewards
