#pragma once
#include <string>

#include "engine/content/Content.h"
#include "framework/currency/wallet/Wallet.h"

// "Coins:200, Gems:2", whatever other money the game may have.
inline std::string CoinsAndGems(Orvik::CurrencySystem::Wallet& wallet) {
    const auto amount = [&](const char* name) {
        using Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition;
        return wallet.GetCurrencyPocket(Engine::Content::Load<ABaseCurrencyDefinition>(std::string("Currencies/") + name))->Print();
    };
    return amount("Coins") + ", " + amount("Gems");
}
