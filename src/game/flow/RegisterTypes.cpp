#include "engine/content/Content.h"
#include "engine/core/TypeBuilder.h"
#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "game/RegisterGame.h"
#include "game/flow/FlowProgress.h"
#include "game/flow/GameWorldSkin.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/WorldBackground.h"
#include "game/flow/controller/CheckpointController.h"
#include "game/flow/controller/LevelController.h"
#include "game/flow/controller/LevelEnd.h"
#include "game/flow/features/FeatureDisplay.h"
#include "game/flow/features/FeatureManager.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionCheck.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/rewards/LevelRewardsManager.h"
#include "game/flow/states/GameState.h"
#include "game/flow/states/KelmarSoundMixer.h"
#include "game/flow/worlds/GameWorldElementSwitchers.h"
#include "game/flow/worlds/GameWorldUISetters.h"

namespace Kelmar {

void RegisterFlowTypes() {
    Engine::RegisterType<Definitions::World::Skin::GameWorldSkin>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldTemplateID>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldColorID>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldSpriteID>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldTileSpriteID>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldStateID>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldTransformID>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldState>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldTemplateSwitcher>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldColorSwitcher>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldImageSwitcher>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldSpriteRendererSwitcher>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldSpriteSwitcher>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldTransformSwitcher>();
    Engine::RegisterType<Definitions::World::Skin::GameModeTemplateInstancer>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldUISetters::GameWorldImageColorSetter>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldUISetters::GameWorldImageSetter>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldUISetters::GameWorldTextColorSetter>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldUISetters::GameWorldTextSetter>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldUISetters::GameWorldTemplateSetter>();
    Engine::RegisterType<Definitions::World::Skin::GameWorldUISetters::GameWorldMultiSetter>();
    Engine::RegisterType<Level::Background::BackgroundScrolling3D>();
    Engine::RegisterType<Level::Background::ScrollBackground>();
    Engine::RegisterType<Section::SectionController>();
    Engine::RegisterType<Definitions::World::LevelSectionProvider>();

    Engine::RegisterType<Level::Identification::LevelIdentifierDefault>();
    Engine::RegisterType<Level::Identification::LevelIdentifierSecret>();
    Engine::RegisterType<Definitions::World::GameWorldDefinition>();
    Engine::RegisterType<Definitions::World::GameWorldDefinitionsTranslator>();
    Engine::RegisterType<Definitions::World::GameWorldSkinsTranslator>();
    Engine::RegisterType<Definitions::World::WorldFlowDefinition>();
    Engine::RegisterType<Definitions::World::WorldLevelFlowProvider>();
    Engine::RegisterType<Definitions::World::LevelTypeNormal>();
    Engine::RegisterType<Definitions::World::LevelTypePredefinedNormal>();
    Engine::RegisterType<Definitions::World::LevelTypeBonus>();
    Engine::RegisterType<Definitions::World::LevelTypeBoss>();
    Engine::RegisterType<Definitions::World::LevelTypeSecret>();
    Engine::RegisterType<Rewards::LevelRewardsManager>();
    Engine::RegisterType<Sound::KelmarSoundMixer>();

    Engine::RegisterType<Gameplay::GameplayManager>();
    Engine::RegisterType<Gameplay::LevelController>();
    Engine::RegisterType<Level::ScreenTapDetector>();
    Engine::RegisterType<Level::Chechpoints::CheckpointController>();
    Engine::RegisterType<Level::LevelEnd>();
    Engine::RegisterType<Worlds::GameProgressManager>();
    Engine::RegisterType<Worlds::View::ButtonChangeGameFlow>();
    Engine::RegisterType<Entities::FeatureSystem::LevelUnlockedFeatureDefinition>();
    Engine::RegisterType<Entities::FeatureSystem::FeaturesDefinitionsTranslator>();
    Engine::RegisterType<Entities::FeatureSystem::FeatureManager>();
    Engine::RegisterType<Entities::FeatureSystem::UI::FeatureDisplay>();
    Engine::RegisterType<MainGameFlowProgressSO>();
    Engine::RegisterType<SecretGameFlowProgressSO>();
    Engine::Content::AddCheck(&Section::CheckSections);
    Engine::Content::AddCheck(&Definitions::World::CheckFlows);
}

}  // namespace Kelmar
