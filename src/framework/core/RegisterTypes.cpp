#include "engine/content/Content.h"
#include "engine/scene/Loop.h"
#include "framework/RegisterFramework.h"
#include "framework/core/AGame.h"
#include "framework/core/DeveloperConsole.h"
#include "framework/core/GameLoaderOrdered.h"
#include "framework/core/GameVersionTextController.h"
#include "framework/core/GlobalData.h"
#include "framework/core/LoadOrder.h"
#include "framework/core/LoadOrderConstraints.h"
#include "framework/core/LoaderDisplays.h"
#include "framework/core/SceneListLoader.h"
#include "framework/core/StylePresets.h"
#include "framework/core/Version.h"

namespace Orvik {

void RegisterCoreTypes() {
    Engine::RegisterType<Core::AGame>();
    Engine::RegisterType<Core::DefaultGame>();
    Engine::RegisterType<Core::Versions::Version>();
    Engine::RegisterType<Core::Versions::GameVersion>();
    Engine::RegisterType<Core::Versions::Display::GameVersionTextController>();
    Engine::RegisterType<Core::Debugging::DeveloperConsole>();
    Engine::RegisterType<Data::GlobalData>();
    Engine::RegisterType<Presets::ColorStylePreset>();
    Engine::RegisterType<Presets::SpriteStylePreset>();
    Engine::RegisterType<Core::LoaderSettings>();
    Engine::RegisterType<Core::LoadOrderDefinition>();
    Engine::RegisterType<Core::GameLoaderOrdered>();
    Engine::RegisterType<Core::SceneLoadList>();
    Engine::RegisterType<Core::GameLoader>();
    Engine::RegisterType<Core::LoaderDisplaySliced>();
    Engine::RegisterType<Core::SliderLoaderDisplay>();
    Engine::RegisterType<Core::SparkedLoaderDisplay>();
    Engine::RegisterType<Core::LoadingScreenController>();
    Engine::Content::AddCheck(&Core::CheckLoadOrder);
    Engine::Loop::AddAfterFirstWake(&Data::GlobalData::OnRuntimeMethodLoad);
}

}  // namespace Orvik
