// Every section of the shipped content, alone in a scene: its path, who stands on it, and whether it can be won.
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
    SceneObject& Place = SceneObject::Make("Level");
    LevelSectionProvider& Provider = *GlobalData::Get<LevelSectionProvider>();
};

// How far below the place is the next thing to stand on? For somebody on a wall: how far ahead is the wall, beyond his reach?
float Fall(const Level::Waypoint& point) {
    std::array<RaycastHit, 1> hits;
    const LayerMask floors{(1u << Layers::Find("Ground")) | (1u << Layers::Find("Platform")) | (1u << Layers::Find("Surface"))};
    const bool isOnWall = std::ranges::any_of(
        point.HeroAnimationsToPlay(), [](const auto& each) { return each->Name().starts_with("Wall") && each->Name() != "WallBreak"; });
    const float reach = isOnWall ? 0.45f : 0.5f;
    const Vec3 place = point.GetTransform().Position() + Vec3(0, 0.5f, 0);
    const Vec3 way = isOnWall ? point.GetTransform().Forward() : Vec3(0, -1, 0);
    return PhysicsOf({}).CastRay(place, way, 50, floors, hits) == 1 ? hits[0].Distance - reach : 50;
}

}  // namespace

TEST_F(AuthoredSectionsTest, PathsAreLinkedAndEverybodyHasAPlace) {
    auto sections = Provider.GetAllSections();
    for (const auto& vendor : GlobalData::Get<Vendors::VendorDefinitionTranslator>()->Definitions())
        sections.push_back(vendor->GetVendorSection());
    for (const auto& section : sections) {
        SCOPED_TRACE(section->Name());
        SectionController& placed = *Instantiate(section);
        const auto path = placed.GetAllWaypoints();
        ASSERT_GE(path.size(), 3u);
        EXPECT_EQ(path[0]->GetTransform().LocalPosition(), Vec3(0));
        std::vector<Ref<BaseNonPlayerCharacterController>> awake;
        bool hasReloaded = false;
        for (std::size_t i = 0; i < path.size(); ++i) {
            EXPECT_NEAR(Fall(*path[i]), 0, 0.01f) << path[i]->Name();
            EXPECT_TRUE(i == 0 || path[i]->PreviousWaypoint() == path[i - 1].Get()) << path[i]->Name();
            EXPECT_FALSE(i < 2 && path[i]->IsAimingSequenceEnabled()) << "nobody wakes on the first way of a run";
            if (!path[i]->IsAimingSequenceEnabled()) continue;
            const auto& linked = path[i]->AimingSequence().LinkedEnemies();
            const bool isBoss = !linked.empty() && Cast<BossCharacterController>(linked[0].Get());  // one magazine lasts for a round
            hasReloaded = path[i]->Reload() || (isBoss && hasReloaded);
            EXPECT_TRUE(hasReloaded) << path[i]->Name() << " aims and needs \"_reload\": true";
            awake.insert(awake.end(), linked.begin(), linked.end());
        }
        std::vector<BaseNonPlayerCharacterController*> all;
        placed.GetSceneObject().GetAllInTree(all);
        EXPECT_EQ(all.size(), placed.NonPlayerCharacters().size());
        for (BaseNonPlayerCharacterController* each : all)
            EXPECT_NE(std::find(awake.begin(), awake.end(), Ref(each)), awake.end()) << each->Name() << " never wakes";
        DestroyNow(Ref(&placed.GetSceneObject()));
    }
}

// Whoever sees the laser in a hat fires.
TEST_F(AuthoredSectionsTest, AShotThroughAHatHitsWhoeverWearsIt) {
    std::vector<Hitbox*> boxes;
    Content::Load<EnemyCharacterController>("Characters/Enemy")->GetSceneObject().GetAllInTree(boxes, true);
    const auto onHead = std::ranges::find(boxes, Layers::Find("Head"), [](const auto* each) { return each->GetSceneObject().Layer(); });
    ASSERT_NE(onHead, boxes.end());
    const auto& box = *(*onHead)->Get<BoxCollider>();
    const float top = box.WorldCenter().y + box.Size().y / 2 + Aiming::AimRaycasting::RAYCAST_SAMPLE_HALFTHICKNESS;
    const float neck = box.GetTransform().Parent()->Position().y;
    for (const auto& skin : Content::LoadAll<EnemySkinDefinition>("Enemies"))
        EXPECT_LE(neck + skin->HeadMesh()->LocalBounds().max.y, top) << skin->HeadMesh()->Name();
}

// Slow motion before an empty picture is nothing to look at.
TEST_F(AuthoredSectionsTest, SomebodyToAimAtIsInThePictureWhenTheAimBegins) {
    constexpr float View = 10.5f;  // units before the hero, less than the camera's widest view
    for (const auto& section : Provider.GetAllSections()) {
        SectionController& placed = *Instantiate(section);
        for (const Ref<Level::Waypoint>& end : placed.GetAllWaypoints()) {
            if (!end->IsAimingSequenceEnabled()) continue;
            float nearest = std::numeric_limits<float>::max();
            for (const auto& each : end->AimingSequence().LinkedEnemies())
                if (Cast<EnemyCharacterController>(each.Get()) || Cast<BonusDrone>(each.Get()))
                    nearest = std::min(nearest,
                                       std::abs(each->GetTransform().Position().x - end->PreviousWaypoint()->GetTransform().Position().x));
            EXPECT_LE(nearest, View) << section->Name() << "/" << end->Name() << " aims while its nearest enemy is out of the picture";
        }
        DestroyNow(Ref(&placed.GetSceneObject()));
    }
}

// The camera takes a moment to widen. Whoever fires as soon as he sees the laser would hit somebody who is not in the picture yet.
TEST_F(AuthoredSectionsTest, TheAimDoesNotBeginOnAHostage) {
    constexpr float Moment = 0.15f;  // half a second in bullet time
    for (const auto& section : Provider.GetAllSections()) {
        SectionController& placed = *Instantiate(section);
        Aiming::PointOfFailurePreprocessor path(placed);
        Aiming::AimCastState aim{256};
        for (const Ref<Level::Waypoint>& end : placed.GetAllWaypoints()) {
            if (!end->IsAimingSequenceEnabled()) continue;
            for (float time = 0, aimed = 0; time < 5 && aimed < Moment; time += 0.01f) {
                for (const auto& each : path.Debug(aim, PhysicsOf({}), *end, time)) {
                    const auto* hitbox = each->Get<Hitbox>();
                    EXPECT_FALSE(hitbox && Cast<HostageCharacterController>(hitbox->Owner().Get()))
                        << section->Name() << "/" << end->Name();
                }
                if (!aim.AimCastChain.empty()) aimed += 0.01f;
            }
        }
        DestroyNow(Ref(&placed.GetSceneObject()));
    }
}

// The camera shows the hero, whom he aims at, and the aim's points of interest. A shot that comes back from beyond them comes from nowhere.
TEST_F(AuthoredSectionsTest, MirrorsAreInThePictureOfAFight) {
    for (const auto& section : Provider.GetAllSections()) {
        SectionController& placed = *Instantiate(section);
        std::vector<Level::ProjectileBouncingSurface*> mirrors;
        placed.GetSceneObject().GetAllInTree(mirrors);
        for (const Ref<Level::Waypoint>& end : placed.GetAllWaypoints()) {
            if (!end->IsAimingSequenceEnabled()) continue;
            std::vector places{end->PreviousWaypoint()->GetTransform().Position().x};
            for (const auto& each : end->AimingSequence().LinkedEnemies()) places.push_back(each->GetTransform().Position().x);
            for (const auto& each : end->AimingSequence().PointsOfInterest()) places.push_back(each->Position().x);
            const auto shown = std::ranges::minmax(places);
            std::erase_if(mirrors, [&](const auto* each) {
                const float place = each->GetTransform().Position().x;
                return shown.min <= place && place <= shown.max;
            });
        }
        for (const auto* each : mirrors) ADD_FAILURE() << section->Name() << "/" << each->Name() << " needs an aim's _PointsOfInterest";
        DestroyNow(Ref(&placed.GetSceneObject()));
    }
}

// Else he would run right through the money that he missed.
TEST_F(AuthoredSectionsTest, DronesHangAboveTheHerosHead) {
    constexpr float Clear = 2.35f;  // his height and half a drone's
    for (const auto& section : Provider.GetAllSections()) {
        SectionController& placed = *Instantiate(section);
        std::vector<BonusDrone*> drones;
        placed.GetSceneObject().GetAllInTree(drones);
        for (const BonusDrone* drone : drones) {
            const Vec3 place = drone->GetTransform().Position();
            for (const Ref<Level::Waypoint>& end : placed.GetAllWaypoints()) {
                if (!end->PreviousWaypoint()) continue;
                const Vec3 from = end->PreviousWaypoint()->GetTransform().Position(), to = end->GetTransform().Position();
                const bool runsBelow = from.y == to.y && from.x <= place.x && place.x <= to.x;
                EXPECT_FALSE(runsBelow && place.y - to.y < Clear) << section->Name() << "/" << drone->Name();
            }
        }
        DestroyNow(Ref(&placed.GetSceneObject()));
    }
}

TEST_F(AuthoredSectionsTest, TheAimReachesEveryEnemyUntilHisPointOfFailure) {
    constexpr float BlinkOfAnEye = 0.05f;  // a quarter of a second in bullet time
    for (const auto& section : Provider.GetAllSections()) {
        SectionController& placed = *Instantiate(section);
        std::vector<EnemyCharacterController*> enemies;
        placed.GetSceneObject().GetAllInTree(enemies);
        std::vector<std::optional<Aiming::PointOfFailure>> stored;
        for (const EnemyCharacterController* each : enemies)
            stored.push_back(each->HasPointOfFailure() ? std::optional(*each->PointOfFailure()) : std::nullopt);
        Aiming::PointOfFailurePreprocessor(placed).Execute();
        EXPECT_EQ(DescribeUnreachedEnemies(placed), "");
        for (std::size_t i = 0; i < enemies.size(); ++i) {
            if (!enemies[i]->HasPointOfFailure()) continue;
            SCOPED_TRACE(section->Name() + "/" + enemies[i]->Name());
            ASSERT_TRUE(stored[i]) << "run scripts/points";
            EXPECT_GE(enemies[i]->ExposureSampleCount() * Aiming::PointOfFailurePreprocessor::STEP, BlinkOfAnEye);
            EXPECT_EQ(stored[i]->Waypoint(), enemies[i]->PointOfFailure()->Waypoint());
            EXPECT_NEAR(stored[i]->LocalTime(), enemies[i]->PointOfFailure()->LocalTime(), 0.01f) << "run scripts/points";
        }
        DestroyNow(Ref(&placed.GetSceneObject()));
    }
}

// Points are found for enemies at rest. A barrel also reaches whoever holds his weapon towards it.
TEST_F(AuthoredSectionsTest, WhoAimsIsReachedNoLongerThanHisPointSays) {
    const auto rifle = Content::Load<EnemySkinDefinition>("Enemies/City/Bruiser");  // no weapon is longer
    for (const auto& section : Provider.GetAllSections()) {
        SectionController& placed = *Instantiate(section);
        std::vector<EnemyCharacterController*> enemies;
        placed.GetSceneObject().GetAllInTree(enemies);
        std::erase_if(enemies, [](const auto* each) { return each->IsBoss() || !each->HasPointOfFailure(); });
        std::vector<float> stored;
        for (EnemyCharacterController* each : enemies) {
            const Aiming::PointOfFailure& point = *each->PointOfFailure();
            stored.push_back(point.LocalTime());
            SetField(*each, "forceSkin", rifle);
            each->TestForceModel();
            each->Get<EnemyAimController>()->AimAtPoint(point.Waypoint()->PreviousWaypoint()->GetTransform().Position(), 1);
        }
        if (!enemies.empty()) World.RunFor(0.5);
        Aiming::PointOfFailurePreprocessor(placed).Execute();
        for (std::size_t i = 0; i < enemies.size(); ++i)
            EXPECT_LE(enemies[i]->PointOfFailure()->LocalTime(), stored[i] + 0.03f) << section->Name() << "/" << enemies[i]->Name();
        DestroyNow(Ref(&placed.GetSceneObject()));
    }
}

// Many tap again before the first shot has arrived.
TEST_F(AuthoredSectionsTest, WhoFiresTwiceAtEachVillainHasEnoughForTheLastOneWithAnyWeapon) {
    std::ptrdiff_t most = 0;
    for (const auto& section : Provider.GetAllSections())
        for (const auto& waypoint : section->GetAllWaypoints())
            if (waypoint->IsAimingSequenceEnabled())
                most = std::max(most, std::ranges::count_if(waypoint->AimingSequence().LinkedEnemies(), [](const auto& each) {
                                    return Cast<EnemyCharacterController>(each.Get()) != nullptr;
                                }));
    ASSERT_GT(most, 1);
    for (const auto& weapon : GlobalData::Get<Items::Weapons::WeaponDefinitionsTranslator>()->Definitions())
        EXPECT_GE(weapon->MagazineCapacity(), 2 * most) << weapon->Name();
}

// The next round begins with what is left in the magazine: whoever has emptied it at once could only lose.
TEST_F(AuthoredSectionsTest, WhoMissesABossOnceInEachMagazineStillBeatsHimWithAnyWeapon) {
    for (const auto& section : Provider.BossFights()) {
        const auto path = section->GetAllWaypoints();
        const auto aims = std::ranges::count_if(path, [](const auto& each) { return each->IsAimingSequenceEnabled(); });
        const auto reloads = std::ranges::count_if(path, [](const auto& each) { return each->Reload(); });
        if (reloads >= aims) continue;
        const auto* boss = Cast<BossCharacterController>(section->NonPlayerCharacters().at(0).Get());
        ASSERT_TRUE(boss) << section->Name();
        for (const auto& weapon : GlobalData::Get<Items::Weapons::WeaponDefinitionsTranslator>()->Definitions()) {
            const int hits = (weapon->MagazineCapacity() - 1) * weapon->BulletsPerBurst() * static_cast<int>(reloads + 1);
            EXPECT_GE(hits * weapon->Damage(), boss->StartingHP()) << section->Name() << " with " << weapon->Name();
        }
    }
}

// Bursts push a dead man as fast as that.
TEST_F(AuthoredSectionsTest, NobodySlidesIntoTheLastPictureOfALevel) {
    auto ends = Provider.GetAllSections();
    for (const auto& vendor : GlobalData::Get<Vendors::VendorDefinitionTranslator>()->Definitions())
        ends.push_back(vendor->GetVendorSection());
    std::erase_if(ends, [](const auto& each) { return !each->template Get<Level::LevelEnd>(); });
    ASSERT_GE(ends.size(), 2u);
    for (const auto& end : ends) {
        SectionController& placed = *Instantiate(end);
        SceneObject& dead = SceneObject::Make("Dead");
        dead.SetLayer(Layers::Find("Debris"));
        dead.GetTransform().SetPosition({0.8f, 0.6f, 1.5f});
        dead.Add<BoxCollider>();
        dead.Add<RigidBody>().ChangeVelocity({15, 0, 0});
        World.RunFor(2);
        EXPECT_LT(dead.GetTransform().Position().x, 3) << end->Name();
        DestroyNow(Ref(&dead));
        DestroyNow(Ref(&placed.GetSceneObject()));
    }
}

// Each begins where the one before ends, whatever is put together.
TEST_F(AuthoredSectionsTest, LevelsOfAllTypesBuild) {
    const Worlds::WorldInstanceBuilder generator(Provider);
    for (const auto& flow : Content::LoadAll<WorldFlowDefinition>("Flows")) {
        const auto levels = generator.GenerateLevelsFromDefinition(*flow, 3);
        for (std::size_t i = 0; i < levels.size(); ++i) {
            SCOPED_TRACE(flow->Name() + " " + std::to_string(i));
            const auto identifier = std::make_shared<Level::Identification::LevelIdentifierDefault>(static_cast<int>(i) + 3, 0);
            const auto level = Level::LevelBuilder(identifier, levels[i], Place.GetScene()).Build();
            for (const Ref<SceneObject>& object : level->Sections()) {
                const Level::Waypoint& start = *object->Get<SectionController>()->StartingWaypoint();
                const Level::Waypoint* end = start.PreviousWaypoint();
                ASSERT_EQ(end == nullptr, object == level->Sections()[0]) << object->Name();
                EXPECT_TRUE(!end || end->GetTransform().Position() == start.GetTransform().Position()) << object->Name();
            }
            level->Destroy();
        }
    }
}

namespace {

constexpr int SlowHand = 18;  // frames, a third of a second

template <class T> bool Has(const SectionController& section) {
    return std::ranges::any_of(section.NonPlayerCharacters(), [](const auto& each) { return Cast<T>(each.Get()) != nullptr; });
}

// Plays one level after the other, each with one section: with the pistol by a slow hand, or a quick one if only drones fly there, and
// where hostages stand with every weapon by both.
struct PlayedSectionsTest : AuthoredSectionsTest {
    struct Play {
        Ref<Items::Weapons::WeaponDefinition> Weapon;
        int Slowness = 0;
    };
    PlayedSectionsTest() {
        const auto pistol = Content::Load<Items::Weapons::WeaponDefinition>("Weapons/Pistol");
        std::vector<std::shared_ptr<LevelType>> types;
        const auto add = [&](std::shared_ptr<LevelType> type, const Play& play) {
            types.push_back(std::move(type));
            Plays.push_back(play);
        };
        for (const auto& section : Provider.GetAllSections()) {
            if (section->Get<Level::LevelEnd>()) continue;
            if (std::ranges::count(Provider.BossFights(), section) > 0) {
                add(std::make_shared<LevelTypeBoss>(), {pistol});
                continue;
            }
            const auto type = std::make_shared<LevelTypePredefinedNormal>();
            SetField(*type, "predefinedSections", std::vector{section});
            if (!Has<HostageCharacterController>(*section)) {
                add(type, {pistol, Has<EnemyCharacterController>(*section) ? SlowHand : 0});
                continue;
            }
            for (const auto& weapon : GlobalData::Get<Items::Weapons::WeaponDefinitionsTranslator>()->Definitions())
                for (const int slowness : {0, SlowHand}) add(type, {weapon, slowness});
        }
        auto& world = Content::Make<WorldFlowDefinition>();
        SetField(world, "levelFlow", types);
        auto& flows = Content::Make<WorldLevelFlowProvider>();
        SetField(flows, "_RepeatingFlow", Ref(&world));
        GlobalData::UnregisterData<WorldLevelFlowProvider>();
        GlobalData::RegisterData<WorldLevelFlowProvider>(&flows);

        Game.StartRoutine(Kelmar::Data::SaveData::LoadAsync());
        Progress = &SceneObject::Make("Progress").Add<Worlds::GameProgressManager>();
        Game.StartRoutine(Progress->LoadingRoutine());
        EXPECT_TRUE(World.RunUntil([] { return AGame::IsServiceRegistered<Worlds::GameProgressManager>(); }, 0.001));
        Manager = AGame::Service<GameplayManager>();
        GlobalRandom().Seed(1);  // what fails once fails again
        std::vector<Characters::Hero::HeroCharacterController*> heroes;
        Instantiate(Content::Load<SceneObject>("Characters/Hero"))->GetAllInTree(heroes);
        Hero = heroes.at(0);

        Place.SetActive(false);
        auto& controller = Place.Add<Gameplay::LevelController>();
        SetField(controller, "_Hero", Ref(Hero));
        SetField(controller, "_LevelCamera", Ref(&Place.Add<Camera>()));
        SetField(controller, "_ScreenTapDetector", Ref(&Place.Add<Level::ScreenTapDetector>()));
        SetField(controller, "_ButtonTapToPlay", Ref(&Place.Add<Button>()));
        Place.SetActive(true);
        World.RunFrame();
    }
    std::vector<Play> Plays;  // one for each level
    Worlds::GameProgressManager* Progress;
    GameplayManager* Manager;
    Characters::Hero::HeroCharacterController* Hero;
};

}  // namespace

TEST_F(PlayedSectionsTest, EachCanBeWon) {
    Manager->InitializeLevel();
    for (int level = 0; level < static_cast<int>(Plays.size()); ++level) {
        const auto& [weapon, slowness] = Plays[static_cast<std::size_t>(level)];
        const std::string section = Manager->CurrentLevelInstance()->LevelInstanceSO()->Sections[0].SectionName + " with " +
                                    weapon->Name() + (slowness > 0 ? ", slowly" : "");
        ShootingBot player(slowness);
        Hero->WeaponController->Initialize(weapon, {});
        Manager->StartGameplay();
        const auto isPlayed = [&] {
            return Progress->Main().CurrentLevelIndex() == level && GameState::Current() == &GameState::Playing();
        };
        std::vector<BaseNonPlayerCharacterController*> characters;
        for (const auto& each : Manager->CurrentLevelInstance()->Sections()) each->GetAllInTree(characters);
        std::erase_if(characters, [](const auto* each) { return Cast<HostageCharacterController>(each) != nullptr; });
        std::ptrdiff_t left = 0;
        for (int frames = 0; isPlayed() && frames < 6000; ++frames) {
            left = std::ranges::count_if(characters, [](const auto* each) { return each->IsAlive(); });
            player.AfterFrame(*Hero);
            World.RunFrame();
        }
        EXPECT_EQ(left, 0) << section << ": a shot claims everybody in its line but hits only the first, or nobody can hit a drone";
        EXPECT_TRUE(
            World.RunUntil([&] { return Progress->Main().CurrentLevelIndex() != level || GameState::Current() == &GameState::Failed(); }));
        if (Progress->Main().CurrentLevelIndex() == level) {
            ADD_FAILURE() << section << " is lost";
            Manager->SkipLevel();
        }
        EXPECT_TRUE(World.RunUntil([] { return GameState::Current() == &GameState::Menu(); }));
    }
}
