// Checks the sections of the game: their waypoints, their characters, and whether a player can win them.
#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

#include "engine/content/Content.h"
#include "engine/core/Random.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Controls.h"
#include "framework/core/GlobalData.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/game/SaveData.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/LevelRecords.h"
#include "game/flow/controller/LevelController.h"
#include "game/flow/controller/LevelEnd.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "game/flow/levels/LevelBuilder.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/levels/WorldInstanceBuilder.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/items/vendors/VendorDefinition.h"
#include "game/playback/aim/AimRaycasting.h"
#include "game/playback/aim/ProjectileSurfaces.h"
#include "game/playback/characters/BonusDrone.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/EnemyAimController.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/characters/EnemySkinDefinition.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/failure/PointOfFailurePreprocessor.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/props/IndirectKillProps.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"
#include "game/playback/weapons/WeaponController.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/ShootingBot.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"
#include "tests/support/Unreached.h"

using namespace Engine;
using namespace Kelmar;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;
using Orvik::Data::GlobalData;
using namespace Kelmar::Definitions::World;
using Kelmar::Gameplay::GameState;
using Kelmar::Section::SectionController;

namespace {

struct AuthoredSectionsTest : testing::Test {
    AuthoredSectionsTest() { World.RunFrame(); }
    const TemporaryDataFolder Folder;
    TestWorld World{TestWorld::Content::Shipped};
    KelmarGame& Game = SceneObject::Make("Game").Add<KelmarGame>();
    SceneObject& LevelObject = SceneObject::Make("Level");  // parent of the levels that LevelBuilder builds
    LevelSectionProvider& Provider = *GlobalData::Get<LevelSectionProvider>();
};

// Returns whether the hero clings to a wall at this waypoint.
bool IsOnWall(const Level::Waypoint& waypoint) {
    return std::ranges::any_of(waypoint.HeroAnimationsToPlay(), [](const auto& animation) {
        return animation->Name().starts_with("Wall") && animation->Name() != "WallBreak";
    });
}

LayerMask SolidLayers() {
    return LayerMask{(1u << Layers::Find("Ground")) | (1u << Layers::Find("Platform")) | (1u << Layers::Find("Surface"))};
}

// Returns how much too far the waypoint is from the floor, or from the wall that the hero clings to. Negative if it is too near.
float DistanceErrorOf(const Level::Waypoint& waypoint) {
    constexpr float RayHeight = 0.5f;  // above the waypoint, which should be exactly on the floor
    const bool isOnWall = IsOnWall(waypoint);
    const float correctDistance = isOnWall ? 0.45f : RayHeight;

    const Vec3 origin = waypoint.GetTransform().Position() + Vec3(0, RayHeight, 0);
    const Vec3 direction = isOnWall ? waypoint.GetTransform().Forward() : Vec3(0, -1, 0);
    constexpr float MaxDistance = 50;
    PhysicsScene& physics = PhysicsOf({});  // all scenes share the same physics
    std::array<RaycastHit, 1> hits;
    const bool hasHit = physics.CastRay(origin, direction, MaxDistance, SolidLayers(), hits) == 1;
    return hasHit ? hits[0].Distance - correctDistance : MaxDistance;
}

}  // namespace

TEST_F(AuthoredSectionsTest, WaypointsAreLinkedAndAllCharactersWakeUp) {
    auto sections = Provider.GetAllSections();
    for (const auto& vendor : GlobalData::Get<Vendors::VendorDefinitionTranslator>()->Definitions())
        sections.push_back(vendor->GetVendorSection());
    for (const auto& sectionTemplate : sections) {
        SCOPED_TRACE(sectionTemplate->Name());
        SectionController& section = *Instantiate(sectionTemplate);
        const auto path = section.GetAllWaypoints();
        ASSERT_GE(path.size(), 3u);
        EXPECT_EQ(path[0]->GetTransform().LocalPosition(), Vec3(0));

        std::vector<Ref<BaseNonPlayerCharacterController>> linkedCharacters;
        bool hasReloaded = false;
        for (std::size_t i = 0; i < path.size(); ++i) {
            EXPECT_NEAR(DistanceErrorOf(*path[i]), 0, 0.01f) << path[i]->Name();
            EXPECT_TRUE(i == 0 || path[i]->PreviousWaypoint() == path[i - 1].Get()) << path[i]->Name();
            EXPECT_FALSE(i < 2 && path[i]->IsAimingSequenceEnabled()) << "characters do not wake up in the first segment of a run";
            if (!path[i]->IsAimingSequenceEnabled()) continue;

            const auto& characters = path[i]->AimingSequence().LinkedEnemies();
            const bool isBossFight = !characters.empty() && Cast<BossCharacterController>(characters[0].Get());
            // One magazine may last for several aiming sequences against a boss.
            hasReloaded = path[i]->Reload() || (isBossFight && hasReloaded);
            EXPECT_TRUE(hasReloaded) << path[i]->Name() << " aims and needs \"_reload\": true";
            linkedCharacters.insert(linkedCharacters.end(), characters.begin(), characters.end());
        }

        std::vector<BaseNonPlayerCharacterController*> allCharacters;
        section.GetSceneObject().GetAllInTree(allCharacters);
        EXPECT_EQ(allCharacters.size(), section.NonPlayerCharacters().size());
        for (BaseNonPlayerCharacterController* character : allCharacters)
            EXPECT_NE(std::find(linkedCharacters.begin(), linkedCharacters.end(), Ref(character)), linkedCharacters.end())
                << character->Name() << " never wakes up because no aiming sequence lists him";
        DestroyNow(Ref(&section.GetSceneObject()));
    }
}

// The hitbox of the head must cover all hats.
TEST_F(AuthoredSectionsTest, AShotThroughAHatHitsTheEnemyWhoWearsIt) {
    std::vector<Hitbox*> hitboxes;
    Content::Load<EnemyCharacterController>("Characters/Enemy")->GetSceneObject().GetAllInTree(hitboxes, true);
    const auto headHitbox =
        std::ranges::find(hitboxes, Layers::Find("Head"), [](const auto* hitbox) { return hitbox->GetSceneObject().Layer(); });
    ASSERT_NE(headHitbox, hitboxes.end());

    const auto& collider = *(*headHitbox)->Get<BoxCollider>();
    const float highestHit = collider.WorldCenter().y + collider.Size().y / 2 + Aiming::AimRaycasting::RAYCAST_SAMPLE_HALFTHICKNESS;
    const float neckHeight = collider.GetTransform().Parent()->Position().y;
    for (const auto& skin : Content::LoadAll<EnemySkinDefinition>("Enemies"))
        EXPECT_LE(neckHeight + skin->HeadMesh()->LocalBounds().max.y, highestHit) << skin->HeadMesh()->Name();
}

// The player should see a target as soon as the hero begins to aim.
TEST_F(AuthoredSectionsTest, ATargetIsVisibleWhenTheHeroBeginsToAim) {
    constexpr float VisibleDistance = 10.5f;  // from the hero, in units
    for (const auto& sectionTemplate : Provider.GetAllSections()) {
        SectionController& section = *Instantiate(sectionTemplate);
        for (const Ref<Level::Waypoint>& waypoint : section.GetAllWaypoints()) {
            if (!waypoint->IsAimingSequenceEnabled()) continue;
            const float heroX = waypoint->PreviousWaypoint()->GetTransform().Position().x;
            float nearestDistance = std::numeric_limits<float>::max();
            for (const auto& character : waypoint->AimingSequence().LinkedEnemies()) {
                const bool isTarget = Cast<EnemyCharacterController>(character.Get()) || Cast<BonusDrone>(character.Get());
                if (isTarget) nearestDistance = std::min(nearestDistance, std::abs(character->GetTransform().Position().x - heroX));
            }
            EXPECT_LE(nearestDistance, VisibleDistance)
                << sectionTemplate->Name() << "/" << waypoint->Name() << " aims while its nearest target is outside the view";
        }
        DestroyNow(Ref(&section.GetSceneObject()));
    }
}

// A player who fires as soon as he sees the laser must not hit a hostage.
TEST_F(AuthoredSectionsTest, TheAimDoesNotBeginOnAHostage) {
    constexpr float ZoomDuration = 0.15f;  // seconds of level time
    constexpr float MaxTime = 5, TimeStep = 0.01f;
    for (const auto& sectionTemplate : Provider.GetAllSections()) {
        SectionController& section = *Instantiate(sectionTemplate);
        Aiming::PointOfFailurePreprocessor preprocessor(section);
        Aiming::AimCastState aim{256};
        for (const Ref<Level::Waypoint>& waypoint : section.GetAllWaypoints()) {
            if (!waypoint->IsAimingSequenceEnabled()) continue;
            for (float time = 0, aimedTime = 0; time < MaxTime && aimedTime < ZoomDuration; time += TimeStep) {
                for (const auto& hitObject : preprocessor.Debug(aim, PhysicsOf({}), *waypoint, time)) {
                    const auto* hitbox = hitObject->Get<Hitbox>();
                    EXPECT_FALSE(hitbox && Cast<HostageCharacterController>(hitbox->Owner().Get()))
                        << sectionTemplate->Name() << "/" << waypoint->Name();
                }
                if (!aim.AimCastChain.empty()) aimedTime += TimeStep;
            }
        }
        DestroyNow(Ref(&section.GetSceneObject()));
    }
}

// During a fight, the camera shows the hero, and the characters and points of interest of the aiming sequence. All mirrors should be in
// this picture.
TEST_F(AuthoredSectionsTest, MirrorsAreVisibleDuringAFight) {
    for (const auto& sectionTemplate : Provider.GetAllSections()) {
        SectionController& section = *Instantiate(sectionTemplate);
        std::vector<Level::ProjectileBouncingSurface*> hiddenMirrors;
        section.GetSceneObject().GetAllInTree(hiddenMirrors);
        for (const Ref<Level::Waypoint>& waypoint : section.GetAllWaypoints()) {
            if (!waypoint->IsAimingSequenceEnabled()) continue;
            std::vector shownX{waypoint->PreviousWaypoint()->GetTransform().Position().x};
            for (const auto& character : waypoint->AimingSequence().LinkedEnemies())
                shownX.push_back(character->GetTransform().Position().x);
            for (const auto& point : waypoint->AimingSequence().PointsOfInterest()) shownX.push_back(point->Position().x);
            const auto shownRange = std::ranges::minmax(shownX);
            std::erase_if(hiddenMirrors, [&](const auto* mirror) {
                const float x = mirror->GetTransform().Position().x;
                return shownRange.min <= x && x <= shownRange.max;
            });
        }
        for (const auto* mirror : hiddenMirrors)
            ADD_FAILURE() << sectionTemplate->Name() << "/" << mirror->Name() << " must be in the _PointsOfInterest of an aiming sequence";
        DestroyNow(Ref(&section.GetSceneObject()));
    }
}

// Crates hang above the enemies. A wide window may cut off a crate that is not a point of interest.
TEST_F(AuthoredSectionsTest, CratesAreVisibleDuringAFight) {
    for (const auto& sectionTemplate : Provider.GetAllSections()) {
        SectionController& section = *Instantiate(sectionTemplate);
        std::vector<DroppablePropController*> hiddenCrates;
        section.GetSceneObject().GetAllInTree(hiddenCrates);
        for (const Ref<Level::Waypoint>& waypoint : section.GetAllWaypoints())
            for (const auto& point : waypoint->AimingSequence().PointsOfInterest())
                std::erase_if(hiddenCrates, [&](const auto* crate) { return &crate->GetTransform() == point.Get(); });
        for (const auto* crate : hiddenCrates)
            ADD_FAILURE() << sectionTemplate->Name() << "/" << crate->Name() << " must be in the _PointsOfInterest of an aiming sequence";
        DestroyNow(Ref(&section.GetSceneObject()));
    }
}

// The hero must be able to run below a drone that the player has missed.
TEST_F(AuthoredSectionsTest, DronesHangAboveTheHerosHead) {
    constexpr float MinimumHeight = 2.35f;  // from the path to the center of the drone
    for (const auto& sectionTemplate : Provider.GetAllSections()) {
        SectionController& section = *Instantiate(sectionTemplate);
        std::vector<BonusDrone*> drones;
        section.GetSceneObject().GetAllInTree(drones);
        for (const BonusDrone* drone : drones) {
            const Vec3 dronePosition = drone->GetTransform().Position();
            for (const Ref<Level::Waypoint>& waypoint : section.GetAllWaypoints()) {
                if (!waypoint->PreviousWaypoint()) continue;
                const Vec3 start = waypoint->PreviousWaypoint()->GetTransform().Position();
                const Vec3 end = waypoint->GetTransform().Position();
                const bool isFlatSegment = start.y == end.y;
                const bool runsBelowDrone = isFlatSegment && start.x <= dronePosition.x && dronePosition.x <= end.x;
                EXPECT_FALSE(runsBelowDrone && dronePosition.y - end.y < MinimumHeight) << sectionTemplate->Name() << "/" << drone->Name();
            }
        }
        DestroyNow(Ref(&section.GetSceneObject()));
    }
}

TEST_F(AuthoredSectionsTest, EveryEnemyCanBeHitUntilHisStoredPointOfFailure) {
    constexpr float MinimumExposure = 0.05f;  // seconds of level time
    for (const auto& sectionTemplate : Provider.GetAllSections()) {
        SectionController& section = *Instantiate(sectionTemplate);
        std::vector<EnemyCharacterController*> enemies;
        section.GetSceneObject().GetAllInTree(enemies);
        std::vector<std::optional<Aiming::PointOfFailure>> storedPoints;
        for (const EnemyCharacterController* enemy : enemies)
            storedPoints.push_back(enemy->HasPointOfFailure() ? std::optional(*enemy->PointOfFailure()) : std::nullopt);

        Aiming::PointOfFailurePreprocessor(section).Execute();
        EXPECT_EQ(DescribeUnreachedEnemies(section), "");
        for (std::size_t i = 0; i < enemies.size(); ++i) {
            if (!enemies[i]->HasPointOfFailure()) continue;
            SCOPED_TRACE(sectionTemplate->Name() + "/" + enemies[i]->Name());
            ASSERT_TRUE(storedPoints[i]) << "run scripts/points";
            EXPECT_GE(enemies[i]->ExposureSampleCount() * Aiming::PointOfFailurePreprocessor::STEP, MinimumExposure);
            EXPECT_EQ(storedPoints[i]->Waypoint(), enemies[i]->PointOfFailure()->Waypoint());
            EXPECT_NEAR(storedPoints[i]->LocalTime(), enemies[i]->PointOfFailure()->LocalTime(), 0.01f) << "run scripts/points";
        }
        DestroyNow(Ref(&section.GetSceneObject()));
    }
}

// Points of failure are calculated while the enemies do not aim. An aiming enemy holds his weapon differently, but the hero's aim must not
// reach him after his point of failure.
TEST_F(AuthoredSectionsTest, AimingEnemiesCannotBeHitAfterTheirPointOfFailure) {
    const auto skinWithLongestWeapon = Content::Load<EnemySkinDefinition>("Enemies/City/Bruiser");
    for (const auto& sectionTemplate : Provider.GetAllSections()) {
        SectionController& section = *Instantiate(sectionTemplate);
        std::vector<EnemyCharacterController*> enemies;
        section.GetSceneObject().GetAllInTree(enemies);
        std::erase_if(enemies, [](const auto* enemy) { return enemy->IsBoss() || !enemy->HasPointOfFailure(); });

        std::vector<float> storedTimes;
        for (EnemyCharacterController* enemy : enemies) {
            const Aiming::PointOfFailure& point = *enemy->PointOfFailure();
            storedTimes.push_back(point.LocalTime());
            SetField(*enemy, "forceSkin", skinWithLongestWeapon);
            enemy->TestForceModel();
            enemy->Get<EnemyAimController>()->AimAtPoint(point.Waypoint()->PreviousWaypoint()->GetTransform().Position(), 1);
        }
        if (!enemies.empty()) World.RunFor(0.5);

        Aiming::PointOfFailurePreprocessor(section).Execute();
        for (std::size_t i = 0; i < enemies.size(); ++i)
            EXPECT_LE(enemies[i]->PointOfFailure()->LocalTime(), storedTimes[i] + 0.03f)
                << sectionTemplate->Name() << "/" << enemies[i]->Name();
        DestroyNow(Ref(&section.GetSceneObject()));
    }
}

TEST_F(AuthoredSectionsTest, EveryMagazineHasTwoShotsForEachEnemyOfASegment) {
    const auto isEnemy = [](const auto& character) { return Cast<EnemyCharacterController>(character.Get()) != nullptr; };
    std::ptrdiff_t maxEnemyCount = 0;
    for (const auto& section : Provider.GetAllSections())
        for (const auto& waypoint : section->GetAllWaypoints())
            if (waypoint->IsAimingSequenceEnabled())
                maxEnemyCount = std::max(maxEnemyCount, std::ranges::count_if(waypoint->AimingSequence().LinkedEnemies(), isEnemy));
    ASSERT_GT(maxEnemyCount, 1);
    for (const auto& weapon : GlobalData::Get<Items::Weapons::WeaponDefinitionsTranslator>()->Definitions())
        EXPECT_GE(weapon->MagazineCapacity(), 2 * maxEnemyCount) << weapon->Name();
}

// Some boss fights have fewer reloads than aiming sequences, so the rest of a magazine must last for the next sequence.
TEST_F(AuthoredSectionsTest, ABossCanBeBeatenWithAnyWeaponDespiteOneMissPerMagazine) {
    for (const auto& section : Provider.BossFights()) {
        const auto path = section->GetAllWaypoints();
        const auto aimCount = std::ranges::count_if(path, [](const auto& waypoint) { return waypoint->IsAimingSequenceEnabled(); });
        const auto reloadCount = std::ranges::count_if(path, [](const auto& waypoint) { return waypoint->Reload(); });
        if (reloadCount >= aimCount) continue;
        const auto* boss = Cast<BossCharacterController>(section->NonPlayerCharacters().at(0).Get());
        ASSERT_TRUE(boss) << section->Name();
        for (const auto& weapon : GlobalData::Get<Items::Weapons::WeaponDefinitionsTranslator>()->Definitions()) {
            const int magazineCount = static_cast<int>(reloadCount + 1);
            const int hitCount = (weapon->MagazineCapacity() - 1) * weapon->BulletsPerBurst() * magazineCount;
            EXPECT_GE(hitCount * weapon->Damage(), boss->StartingHP()) << section->Name() << " with " << weapon->Name();
        }
    }
}

TEST_F(AuthoredSectionsTest, NoDeadBodySlidesIntoTheLastViewOfALevel) {
    auto finalSections = Provider.GetAllSections();
    for (const auto& vendor : GlobalData::Get<Vendors::VendorDefinitionTranslator>()->Definitions())
        finalSections.push_back(vendor->GetVendorSection());
    std::erase_if(finalSections, [](const auto& section) { return !section->template Get<Level::LevelEnd>(); });
    ASSERT_GE(finalSections.size(), 2u);
    const Vec3 velocityAfterBurst{15, 0, 0};
    for (const auto& sectionTemplate : finalSections) {
        SectionController& section = *Instantiate(sectionTemplate);
        SceneObject& body = SceneObject::Make("Dead");
        body.SetLayer(Layers::Find("Debris"));
        body.GetTransform().SetPosition({0.8f, 0.6f, 1.5f});
        body.Add<BoxCollider>();
        body.Add<RigidBody>().ChangeVelocity(velocityAfterBurst);
        World.RunFor(2);
        EXPECT_LT(body.GetTransform().Position().x, 3) << sectionTemplate->Name();
        DestroyNow(Ref(&body));
        DestroyNow(Ref(&section.GetSceneObject()));
    }
}

TEST_F(AuthoredSectionsTest, SectionsOfAllLevelTypesAreJoinedEndToEnd) {
    const Worlds::WorldInstanceBuilder generator(Provider);
    for (const auto& flow : Content::LoadAll<WorldFlowDefinition>("Flows")) {
        const auto levels = generator.GenerateLevelsFromDefinition(*flow, 3);
        for (std::size_t i = 0; i < levels.size(); ++i) {
            SCOPED_TRACE(flow->Name() + " " + std::to_string(i));
            const auto identifier = std::make_shared<Level::Identification::LevelIdentifierDefault>(static_cast<int>(i) + 3, 0);
            const auto level = Level::LevelBuilder(identifier, levels[i], LevelObject.GetScene()).Build();
            for (const Ref<SceneObject>& section : level->Sections()) {
                const Level::Waypoint& start = *section->Get<SectionController>()->StartingWaypoint();
                const Level::Waypoint* previousEnd = start.PreviousWaypoint();
                ASSERT_EQ(previousEnd == nullptr, section == level->Sections()[0]) << section->Name();
                EXPECT_TRUE(!previousEnd || previousEnd->GetTransform().Position() == start.GetTransform().Position()) << section->Name();
            }
            level->Destroy();
        }
    }
}

namespace {

constexpr int SlowReactionFrames = 18;  // 0.3 seconds

template <class T> bool HasCharacter(const SectionController& section) {
    return std::ranges::any_of(section.NonPlayerCharacters(), [](const auto& character) { return Cast<T>(character.Get()) != nullptr; });
}

// Creates a world with levels for all sections that do not end a level, and defines how each level is played:
// - boss fights and sections without enemies by a fast player with a pistol
// - sections with hostages by a fast and by a slow player, with every weapon
// - all other sections by a slow player with a pistol
struct PlayedSectionsTest : AuthoredSectionsTest {
    struct PlayStyle {
        Ref<Items::Weapons::WeaponDefinition> Weapon;
        int ReactionFrames = 0;
    };
    PlayedSectionsTest() {
        RegisterFlow(CreateLevels());

        Game.StartRoutine(Kelmar::Data::SaveData::LoadAsync());
        Progress = &SceneObject::Make("Progress").Add<Worlds::GameProgressManager>();
        Game.StartRoutine(Progress->LoadingRoutine());
        EXPECT_TRUE(World.RunUntil([] { return AGame::IsServiceRegistered<Worlds::GameProgressManager>(); }, 0.001));
        Manager = AGame::Service<GameplayManager>();
        GlobalRandom().Seed(1);  // makes failures reproducible

        std::vector<Characters::Hero::HeroCharacterController*> heroes;
        Instantiate(Content::Load<SceneObject>("Characters/Hero"))->GetAllInTree(heroes);
        Hero = heroes.at(0);
        AddLevelController();
        World.RunFrame();
    }
    // Returns the types of the levels and fills PlayStyles.
    std::vector<std::shared_ptr<LevelType>> CreateLevels() {
        const auto pistol = Content::Load<Items::Weapons::WeaponDefinition>("Weapons/Pistol");
        std::vector<std::shared_ptr<LevelType>> types;
        const auto addLevel = [&](std::shared_ptr<LevelType> type, const PlayStyle& style) {
            types.push_back(std::move(type));
            PlayStyles.push_back(style);
        };
        for (const auto& section : Provider.GetAllSections()) {
            if (section->Get<Level::LevelEnd>()) continue;
            if (std::ranges::count(Provider.BossFights(), section) > 0) {
                addLevel(std::make_shared<LevelTypeBoss>(), {pistol});
                continue;
            }
            const auto type = std::make_shared<LevelTypePredefinedNormal>();
            SetField(*type, "predefinedSections", std::vector{section});
            if (!HasCharacter<HostageCharacterController>(*section)) {
                addLevel(type, {pistol, HasCharacter<EnemyCharacterController>(*section) ? SlowReactionFrames : 0});
                continue;
            }
            for (const auto& weapon : GlobalData::Get<Items::Weapons::WeaponDefinitionsTranslator>()->Definitions())
                for (const int reactionFrames : {0, SlowReactionFrames}) addLevel(type, {weapon, reactionFrames});
        }
        return types;
    }
    static void RegisterFlow(const std::vector<std::shared_ptr<LevelType>>& types) {
        auto& world = Content::Make<WorldFlowDefinition>();
        SetField(world, "levelFlow", types);
        auto& flows = Content::Make<WorldLevelFlowProvider>();
        SetField(flows, "_RepeatingFlow", Ref(&world));
        GlobalData::UnregisterData<WorldLevelFlowProvider>();
        GlobalData::RegisterData<WorldLevelFlowProvider>(&flows);
    }
    void AddLevelController() {
        LevelObject.SetActive(false);  // so that the controller wakes up with all its fields
        auto& controller = LevelObject.Add<Gameplay::LevelController>();
        SetField(controller, "_Hero", Ref(Hero));
        SetField(controller, "_LevelCamera", Ref(&LevelObject.Add<Camera>()));
        SetField(controller, "_ScreenTapDetector", Ref(&LevelObject.Add<Level::ScreenTapDetector>()));
        SetField(controller, "_ButtonTapToPlay", Ref(&LevelObject.Add<Button>()));
        LevelObject.SetActive(true);
    }

    std::vector<PlayStyle> PlayStyles;  // indexed by level
    Worlds::GameProgressManager* Progress;
    GameplayManager* Manager;
    Characters::Hero::HeroCharacterController* Hero;
};

}  // namespace

TEST_F(PlayedSectionsTest, EverySectionCanBeWon) {
    Manager->InitializeLevel();
    for (int level = 0; level < static_cast<int>(PlayStyles.size()); ++level) {
        const auto& [weapon, reactionFrames] = PlayStyles[static_cast<std::size_t>(level)];
        const std::string description = Manager->CurrentLevelInstance()->LevelInstanceSO()->Sections[0].SectionName + " with " +
                                        weapon->Name() + (reactionFrames > 0 ? ", slowly" : "");
        ShootingBot player(reactionFrames);
        Hero->WeaponController->Initialize(weapon, {});
        Manager->StartGameplay();

        std::vector<BaseNonPlayerCharacterController*> targets;
        for (const auto& section : Manager->CurrentLevelInstance()->Sections()) section->GetAllInTree(targets);
        std::erase_if(targets, [](const auto* character) { return Cast<HostageCharacterController>(character) != nullptr; });
        const auto isCurrentLevel = [&] { return Progress->Main().CurrentLevelIndex() == level; };
        const auto isPlaying = [&] { return isCurrentLevel() && GameState::Current() == &GameState::Playing(); };
        std::ptrdiff_t remainingCount = 0;
        for (int frame = 0; isPlaying() && frame < 6000; ++frame) {
            remainingCount = std::ranges::count_if(targets, [](const auto* target) { return target->IsAlive(); });
            player.AfterFrame(*Hero);
            World.RunFrame();
        }
        EXPECT_EQ(remainingCount, 0)
            << description << ": a drone cannot be hit, or a shot has marked all enemies in its line for death but hit only the first";

        EXPECT_TRUE(World.RunUntil([&] { return !isCurrentLevel() || GameState::Current() == &GameState::Failed(); }));
        if (isCurrentLevel()) {
            ADD_FAILURE() << description << " is lost";
            Manager->SkipLevel();
        }
        EXPECT_TRUE(World.RunUntil([] { return GameState::Current() == &GameState::Menu(); }));
    }
}
