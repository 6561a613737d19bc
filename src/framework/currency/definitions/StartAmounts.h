#pragma once
#include "framework/currency/pockets/CurrencyPocket.h"

namespace Orvik::CurrencySystem::Definitions {

// Replaces the InitialAmount of a currency for new pockets in one wallet.
class ACurrencyDefinitionWithStartAmount {
public:
    using Ptr = std::shared_ptr<ACurrencyDefinitionWithStartAmount>;
    static void Describe(Engine::TypeBuilder<ACurrencyDefinitionWithStartAmount>&) {}
    virtual ~ACurrencyDefinitionWithStartAmount() = default;
    virtual Engine::Ref<ABaseCurrencyDefinition> BaseCurrencyDefinition() const = 0;
    // Sets the balance of a new pocket. Pockets from a save file keep their saved balance.
    virtual void OnPocketCreated(Pockets::ACurrencyPocket& currencyPocket) const = 0;
};
template <class T> class CurrencyDefinitionWithStartAmount : public ACurrencyDefinitionWithStartAmount {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionWithStartAmount>& type) {
        type.Name(std::same_as<T, int> ? "Orvik.CurrencySystem.Definitions.CurrencyDefinitionWithStartAmountInt"
                                       : "Orvik.CurrencySystem.Definitions.CurrencyDefinitionWithStartAmountDouble")
            .template Base<ACurrencyDefinitionWithStartAmount>()
            .template Field<&CurrencyDefinitionWithStartAmount::CurrencyDefinition>("CurrencyDefinition")
            .template Field<&CurrencyDefinitionWithStartAmount::InitialAmount>("InitialAmount");
    }
    CurrencyDefinitionWithStartAmount() = default;
    CurrencyDefinitionWithStartAmount(Engine::Ref<ACurrencyDefinition<T>> currency, T initialAmount)
        : CurrencyDefinition(currency), InitialAmount(initialAmount) {}
    Engine::Ref<ABaseCurrencyDefinition> BaseCurrencyDefinition() const override { return CurrencyDefinition; }
    void OnPocketCreated(Pockets::ACurrencyPocket& currencyPocket) const override {
        if (auto* pocket = dynamic_cast<Pockets::CurrencyPocket<T>*>(&currencyPocket)) pocket->Set(InitialAmount);
    }

    Engine::Ref<ACurrencyDefinition<T>> CurrencyDefinition;
    T InitialAmount{};
};
using CurrencyDefinitionWithStartAmountInt = CurrencyDefinitionWithStartAmount<int>;
using CurrencyDefinitionWithStartAmountDouble = CurrencyDefinitionWithStartAmount<double>;

}  // namespace Orvik::CurrencySystem::Definitions
