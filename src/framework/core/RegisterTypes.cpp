#include "engine/scene/Loop.h"
#include "framework/RegisterFramework.h"
#include "framework/core/AGame.h"
#include "framework/core/GlobalData.h"
#include "framework/core/StylePresets.h"
#include "framework/core/Version.h"

namespace Orvik {

void RegisterCoreTypes() {
    Engine::RegisterType<Core::AGame>();
    Engine::RegisterType<Core::DefaultGame>();
    Engine::RegisterType<Core::Versions::Version>();
    Engine::RegisterType<Core::Versions::GameVersion>();
    Engine::RegisterType<Data::GlobalData>();
    Engine::RegisterType<Presets::ColorStylePreset>();
    Engine::RegisterType<Presets::SpriteStylePreset>();
    Engine::Loop::AfterFirstWake(&Data::GlobalData::OnRuntimeMethodLoad);
}

}  // namespace Orvik
