#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/utils/PhysicsUtils.h"
#include "game/utils/SignalHolder.h"

using namespace Engine;

namespace Kelmar {

void Utils::SignalHolder::Describe(TypeBuilder<SignalHolder>& type) { type.Base<ASignalHolder>(); }

void RegisterUtilsTypes() {
    RegisterType<Utils::SignalHolder>();
    RegisterType<Physics::DontCollideWith>();
    RegisterType<Physics::DontCollideWithMulti>();
}

}  // namespace Kelmar
