// Plays a whole level that ends at the weapons dealer's stall.
#include "engine/render/Camera.h"
#include "framework/core/GlobalData.h"
#include "game/flow/LevelTypes.h"
#include "game/flow/controller/LevelController.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/items/vendors/VendorDefinition.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "tests/game/items/OffersWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Definitions::World;
using Kelmar::Gameplay::GameState;
using Orvik::Data::GlobalData;

struct TraderTest : OffersWorld {
    TraderTest() {
        auto type = std::make_shared<LevelTypePredefinedNormal>();
        SetField(*type, "predefinedSections",
                 std::vector<Ref<Section::SectionController>>{Content::Load<Section::SectionController>("Sections/IntroStep")});
        auto& world = Content::Make<WorldFlowDefinition>();
        SetField(world, "levelFlow", std::vector<std::shared_ptr<LevelType>>{std::move(type)});
        auto& flows = Content::Make<WorldLevelFlowProvider>();
        SetField(flows, "_RepeatingFlow", Ref(&world));
        GlobalData::UnregisterData<WorldLevelFlowProvider>();
        GlobalData::RegisterData<WorldLevelFlowProvider>(&flows);
        SetField(*Content::Load<Vendors::VendorDefinition>("Vendors/WeaponsDealer"), "unlockLevel", 1);

        auto& progress = SceneObject::Make("Progress").Add<Worlds::GameProgressManager>();
        progress.StartRoutine(progress.LoadingRoutine());
        World->RunUntil([] { return KelmarGame::IsServiceRegistered<Worlds::GameProgressManager>(); });
        std::vector<Characters::Hero::HeroCharacterController*> heroes;
        Instantiate(Content::Load<SceneObject>("Characters/Hero"))->GetAllInTree(heroes);
        SceneObject& level = SceneObject::Make("Level");
        level.SetActive(false);
        auto& controller = level.Add<Gameplay::LevelController>();
        SetField(controller, "_Hero", Ref(heroes.at(0)));
        SetField(controller, "_LevelCamera", Ref(&level.Add<Camera>()));
        SetField(controller, "_ScreenTapDetector", Ref(&level.Add<Level::ScreenTapDetector>()));
        SetField(controller, "_ButtonTapToPlay", Ref(&level.Add<Button>()));
        level.SetActive(true);
        World->RunFrame();
    }
};

TEST_F(TraderTest, TheHeroWaitsWhileTheDealersWindowsAreOpen) {
    auto* gameplay = KelmarGame::Service<Gameplay::GameplayManager>();
    gameplay->InitializeLevel();
    gameplay->StartGameplay();
    ASSERT_TRUE(World->RunUntil([] { return !KelmarGame::WindowMgr()->OpenedWindows().empty(); }));
    const Window offer = FindOpenWindow("LimitedOffer");
    ASSERT_TRUE(offer);
    World->RunFor(3);
    EXPECT_EQ(GameState::Current(), &GameState::Playing()) << "the level does not end while a window is open";
    KelmarGame::WindowMgr()->CloseWindow(offer);
    World->RunFor(1);
    const Window shop = FindOpenWindow("WeaponsDealer");
    ASSERT_TRUE(shop);
    World->RunFor(3);
    EXPECT_EQ(GameState::Current(), &GameState::Playing());
    KelmarGame::WindowMgr()->CloseWindow(shop);
    EXPECT_TRUE(World->RunUntil([] { return GameState::Current() == &GameState::Won(); }));
    EXPECT_TRUE(GameState::Won().HasVendor);
}
