#pragma once
#include <string>

#include "engine/content/Content.h"
#include "framework/currency/wallet/Wallet.h"

// Returns the balance of both currencies as a text, such as "Coins:200, Gems:2". Other currencies of the game are left out.
inline std::string CoinsAndGems(Orvik::CurrencySystem::Wallet& wallet) {
    const auto printBalance = [&](const char* currency) {
        using Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition;
        return wallet.GetCurrencyPocket(Engine::Content::Load<ABaseCurrencyDefinition>(std::string("Currencies/") + currency))->Print();
    };
    return printBalance("Coins") + ", " + printBalance("Gems");
}
