#include "framework/RegisterFramework.h"
#include "framework/data/LogicGates.h"
#include "framework/data/ObjectPools.h"
#include "framework/data/Observables.h"
#include "framework/data/RandomAnimationBehaviour.h"
#include "framework/data/ScreenSpace.h"
#include "framework/data/SerializableTime.h"
#include "framework/data/SyncObjectPosition.h"
#include "framework/data/Variables.h"

namespace Orvik {

void RegisterDataTypes() {
    using namespace DataStructures;
    Engine::RegisterType<UDateTime>();
    Engine::RegisterType<UTimeSpan>();
    Engine::RegisterType<Observables::BaseTypes::OBool>();
    Engine::RegisterType<Observables::BaseTypes::OInt>();
    Engine::RegisterType<Observables::BaseTypes::OLong>();
    Engine::RegisterType<Observables::BaseTypes::OFloat>();
    Engine::RegisterType<Observables::BaseTypes::ODouble>();
    Engine::RegisterType<Variables::BoolVariable>();
    Engine::RegisterType<Variables::IntVariable>();
    Engine::RegisterType<Variables::FloatVariable>();
    Engine::RegisterType<Variables::DoubleVariable>();
    Engine::RegisterType<Variables::StringVariable>();
    Engine::RegisterType<Variables::Vector2Variable>();
    Engine::RegisterType<Variables::Vector3Variable>();
    Engine::RegisterType<Variables::FloatRangeVariable>();
    Engine::RegisterType<Variables::TemplateReference>();
    Engine::RegisterType<Utils::RegisterGlobalObjectPools>();
    Engine::RegisterType<Utils::CameraCutout>();
    Engine::RegisterType<Utils::GateLogicNode<Utils::LogicParams>>();
    Engine::RegisterType<Utils::SyncObjectPosition>();
    Engine::RegisterType<Utils::RandomAnimationBehaviour>();
}

}  // namespace Orvik
