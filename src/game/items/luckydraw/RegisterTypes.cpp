#include "game/RegisterGame.h"
#include "game/items/luckydraw/LuckyDraw.h"
#include "game/items/luckydraw/LuckyWheel.h"

using namespace Engine;

namespace Kelmar {

void RegisterLuckyDrawTypes() {
    using namespace ::Entities::LuckyDraw;
    RegisterType<LuckyDrawContextDefinition>();
    RegisterType<LuckyDrawOfferDisplay>();
    RegisterType<LuckyDrawController>();
    using namespace Rewards::WeaponSkinsLuckyWheel;
    RegisterType<LuckyWheelSegment>();
    RegisterType<LuckyWheelPrize>();
    RegisterType<LuckyWheelWindowAnimatorHandler>();
    RegisterType<LuckyWheelController>();
}

}  // namespace Kelmar
