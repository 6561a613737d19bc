#pragma once
#include "engine/scene/Component.h"

namespace Orvik::CurrencySystem::Definitions {
class ABaseCurrencyDefinition;
}

// Gives the player coins or gems when the scene starts. The coins or gems fly from this object to the currency bar.
class Gift : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Gift>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition> _Currency;
    int _Amount = 1;
    float _Delay = 0;  // seconds before the coins or gems fly
};
