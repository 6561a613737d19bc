#include "framework/currency/pockets/CurrencyPocket.h"

#include "engine/scene/Transform.h"

namespace Orvik::CurrencySystem {

void IUpdateCurrencyDisplayValue::Animate(const Engine::Component& from, float delay) { Animate(from.GetTransform().Position(), delay); }

}  // namespace Orvik::CurrencySystem
