#pragma once
#include "engine/scene/Component.h"

namespace Orvik::CurrencySystem::Definitions {
class ABaseCurrencyDefinition;
}

// Gives the player some money when the scene starts. The animation of the money begins at this object.
class Gift : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Gift>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition> _Currency;
    int _Amount = 1;
    float _Delay = 0;  // seconds
};
