#include "engine/core/Time.h"
#include "framework/core/GlobalData.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/states/GameState.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/failure/EarlyFailDetection.h"
#include "game/playback/failure/PointOfFailurePreprocessor.h"
#include "game/playback/waypoints/LevelSequencePlayback.h"
#include "tests/game/playback/Fight.h"
#include "tests/game/playback/Path.h"

using namespace Engine;
using namespace Kelmar;
using Aiming::EarlyFailDetection;
using Aiming::PointOfFailurePreprocessor;
using Gameplay::GameState;
using LinkedEnemies = std::vector<Ref<BaseNonPlayerCharacterController>>;

namespace {

// The hero reaches waypoint 1 after 1.17 seconds. Then he aims at both enemies for two seconds, until he reaches waypoint 2.
struct FailureTest : Fight {
    FailureTest() {
        SetAim(HeroPath[2], 0, 0, {Ref<BaseNonPlayerCharacterController>(&First), Ref<BaseNonPlayerCharacterController>(&Second)});
    }

    // Returns which enemies shoot the hero during this time: "1" for First, "2" for Second, in the order of their shots.
    std::string PlayAndGetShooters(float seconds) {
        std::string shooters;
        const float endTime = Playback.CurrentTime() + seconds;
        while (Playback.CurrentTime() < endTime) {
            World.RunFrame(0.01);
            Playback.TryUpdate(Time::Delta());
            Detection.UpdateState(Playback, [&](EnemyCharacterController& enemy) { shooters += &enemy == &First ? "1" : "2"; });
        }
        return shooters;
    }

    Path HeroPath{{0, 0}, {8, 0}, {24, 0}, {32, 0}};
    EnemyCharacterController& First = Spawn<EnemyCharacterController>("Characters/Enemy", {30, 0, 0});
    EnemyCharacterController& Second = Spawn<EnemyCharacterController>("Characters/Enemy", {31, 0, 0});
    Characters::Hero::HeroCharacterController& Runner = AddHero();
    Level::LevelSequencePlayback Playback{Runner, HeroPath[0]};
    EarlyFailDetection Detection;
};

}  // namespace

TEST_F(FailureTest, AMissedEnemyShootsShortlyAfterHisPointOfFailure) {
    First.SetPointOfFailure(HeroPath[2], 0.5f);
    Second.SetPointOfFailure(HeroPath[2], 0.5f);
    EXPECT_EQ(PlayAndGetShooters(1.72f), "") << "a shot can still save the hero";
    EXPECT_EQ(PlayAndGetShooters(0.1f), "1") << "only the first enemy in the list shoots, and only once";
}

TEST_F(FailureTest, AShotInTimeSavesTheHero) {
    First.SetPointOfFailure(HeroPath[2], 0.5f);
    Second.SetPointOfFailure(HeroPath[3], 0.1f);
    PlayAndGetShooters(1.72f);
    First.MarkForDeath();
    EXPECT_EQ(PlayAndGetShooters(0.5f), "") << "the other enemy's point of failure is in another segment";
}

TEST_F(FailureTest, NoEnemyShootsWhileTheLevelIsNotPlayed) {
    First.SetPointOfFailure(HeroPath[2], 0.2f);
    GameState::SetState(GameState::Menu());
    EXPECT_EQ(PlayAndGetShooters(2), "");
}

// Tests the PointOfFailurePreprocessor, which finds the last moment at which the hero can hit each enemy.
struct PointOfFailureTest : Fight {
    EnemyCharacterController& AddEnemy(Vec3 position) { return Spawn<EnemyCharacterController>("Characters/Enemy", position); }
    void CalculatePointsOfFailure() {
        auto& section = SceneObject::Make("Section").Add<Section::SectionController>();
        SetField(section, "_StartingWaypoint", Ref(&HeroPath[0]));
        PointOfFailurePreprocessor(section).Execute();
    }
    static std::string FailureWaypointOf(const EnemyCharacterController& enemy) {
        return enemy.HasPointOfFailure() ? enemy.PointOfFailure()->Waypoint()->Name() : "none";
    }

    Path HeroPath{{0, 0}, {4, 0}, {12, 0}, {20, 0}, {24, 0}};
};

TEST_F(PointOfFailureTest, ThePointOfFailureIsTheLastTimeAtWhichTheAimHits) {
    EnemyCharacterController& hitTwice = AddEnemy({22, 0, 0});
    EnemyCharacterController& hitOnce = AddEnemy({10, 0, 0});
    EnemyCharacterController& notLinked = AddEnemy({23, 0, 0});
    EnemyCharacterController& tooHigh = AddEnemy({22, 9, 0});
    SetAim(HeroPath[2], 0, 0, LinkedEnemies{Ref(&hitTwice), Ref(&hitOnce), Ref(&tooHigh)});
    SetAim(HeroPath[3], 0, 0, LinkedEnemies{Ref(&hitTwice), Ref(&hitOnce)});
    for (int i = 0; i < 2; ++i) CalculatePointsOfFailure();
    EXPECT_EQ(FailureWaypointOf(hitTwice), "W3");
    EXPECT_NEAR(hitTwice.PointOfFailure()->LocalTime(), 1, 0.01f) << "the end of the aim";
    EXPECT_EQ(FailureWaypointOf(hitOnce), "W2") << "this enemy is behind the hero in the next segment";
    EXPECT_EQ(FailureWaypointOf(tooHigh), "none");
    EXPECT_EQ(FailureWaypointOf(notLinked), "none") << "no aiming sequence lists this enemy";
    EXPECT_GT(notLinked.ExposureSampleCount(), 0);
}

TEST_F(PointOfFailureTest, TheHeroAimsInTheDirectionInWhichHeLooks) {
    EnemyCharacterController &right = AddEnemy({22, 0, 0}), &left = AddEnemy({1, 0, 0});
    SetAim(HeroPath[2], 0, 0, LinkedEnemies{Ref(&right), Ref(&left)});
    CalculatePointsOfFailure();
    EXPECT_EQ(FailureWaypointOf(right), "W2");
    EXPECT_EQ(FailureWaypointOf(left), "none");
    for (Level::Waypoint* waypoint : HeroPath.Waypoints) waypoint->GetTransform().SetRotation(Math::FromEuler({0, -90, 0}));
    CalculatePointsOfFailure();
    EXPECT_EQ(FailureWaypointOf(right), "none");
    EXPECT_EQ(FailureWaypointOf(left), "W2");
}

TEST_F(PointOfFailureTest, TheDebugFunctionReturnsTheObjectsThatTheAimHits) {
    EnemyCharacterController& enemy = AddEnemy({22, 0, 0});
    SetAim(HeroPath[2], 0, 0, LinkedEnemies{Ref(&enemy)});
    auto& section = SceneObject::Make("Section").Add<Section::SectionController>();
    SetField(section, "_StartingWaypoint", Ref(&HeroPath[0]));
    const auto hitObjects = section.DebugPreprocessPointsOfFailure(HeroPath[2], 0.5f);
    ASSERT_FALSE(hitObjects.empty());
    EXPECT_EQ(hitObjects[0]->FindUpwards<EnemyCharacterController>(), &enemy);
    EXPECT_TRUE(section.DebugPreprocessPointsOfFailure(HeroPath[1], 0.5f).empty()) << "the hero does not aim in this segment";
}

TEST_F(PointOfFailureTest, AnExplosivePropCountsAsAWayToKillAnEnemy) {
    EnemyCharacterController& enemy = AddEnemy({22, 2.4f, 0});
    SetAim(HeroPath[2], 0, 0, LinkedEnemies{Ref(&enemy)});
    CalculatePointsOfFailure();
    EXPECT_EQ(FailureWaypointOf(enemy), "none");
    Spawn<SceneObject>("Props/Barrel", {21, 1, 0});
    CalculatePointsOfFailure();
    EXPECT_EQ(FailureWaypointOf(enemy), "W2");
}

TEST_F(FailureTest, AnEnemyOfTwoSegmentsShootsAfterTheLastOne) {
    SetAim(HeroPath[3], 0, 0, {Ref<BaseNonPlayerCharacterController>(&First)});
    First.MarkVisibleFromSegment(HeroPath[2]);
    First.MarkVisibleFromSegment(HeroPath[3]);
    Second.MarkForDeath();
    EnemyCharacterController* shooter = nullptr;
    EXPECT_FALSE(HeroPath[2].CheckForFailState(shooter));
    EXPECT_TRUE(HeroPath[3].CheckForFailState(shooter));
    EXPECT_EQ(shooter, &First);
    First.MarkVisibleFromSegment(HeroPath[2]);
    EXPECT_TRUE(HeroPath[2].CheckForFailState(shooter)) << "on a circular path, every segment counts as the last one";
}
