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
using Linked = std::vector<Ref<BaseNonPlayerCharacterController>>;

namespace {

// The way to waypoint 1 takes 1.17 seconds, then he aims for two.
struct FailureTest : Fight {
    FailureTest() { SetAim(Way[2], 0, 0, {Ref<BaseNonPlayerCharacterController>(&First), Ref<BaseNonPlayerCharacterController>(&Second)}); }

    std::string Play(float seconds) {  // who shoots the hero
        std::string killers;
        for (float end = Playback.CurrentTime() + seconds; Playback.CurrentTime() < end;) {
            World.RunFrame(0.01);
            Playback.TryUpdate(Time::Delta());
            Detection.UpdateState(Playback, [&](EnemyCharacterController& enemy) { killers += &enemy == &First ? "1" : "2"; });
        }
        return killers;
    }

    Path Way{{0, 0}, {8, 0}, {24, 0}, {32, 0}};
    EnemyCharacterController& First = Put<EnemyCharacterController>("Characters/Enemy", {30, 0, 0});
    EnemyCharacterController& Second = Put<EnemyCharacterController>("Characters/Enemy", {31, 0, 0});
    Characters::Hero::HeroCharacterController& Runner = AddHero();
    Level::LevelSequencePlayback Playback{Runner, Way[0]};
    EarlyFailDetection Detection;
};

}  // namespace

TEST_F(FailureTest, WhoeverIsPassedUnmarkedShootsALittleLater) {
    First.SetPointOfFailure(Way[2], 0.5f);
    Second.SetPointOfFailure(Way[2], 0.5f);
    EXPECT_EQ(Play(1.72f), "") << "a shot can still save the hero";
    EXPECT_EQ(Play(0.1f), "1") << "once, and the first in the list";
}

TEST_F(FailureTest, AShotInTimeSavesTheHero) {
    First.SetPointOfFailure(Way[2], 0.5f);
    Second.SetPointOfFailure(Way[3], 0.1f);
    Play(1.72f);
    First.MarkForDeath();
    EXPECT_EQ(Play(0.5f), "") << "the other one's point lies on another segment";
}

TEST_F(FailureTest, NobodyShootsOutOfPlay) {
    First.SetPointOfFailure(Way[2], 0.2f);
    GameState::SetState(GameState::Menu());
    EXPECT_EQ(Play(2), "");
}

// The aim of a section's path, as it is found when the section is authored.
struct PointOfFailureTest : Fight {
    EnemyCharacterController& AddEnemy(Vec3 place) { return Put<EnemyCharacterController>("Characters/Enemy", place); }
    void Process() {
        auto& section = SceneObject::Make("Section").Add<Section::SectionController>();
        SetField(section, "_StartingWaypoint", Ref(&Way[0]));
        PointOfFailurePreprocessor(section).Execute();
    }
    static std::string PointOf(const EnemyCharacterController& enemy) {
        return enemy.HasPointOfFailure() ? enemy.PointOfFailure()->Waypoint()->Name() : "none";
    }

    Path Way{{0, 0}, {4, 0}, {12, 0}, {20, 0}, {24, 0}};
};

TEST_F(PointOfFailureTest, TheLastAimThatReachesAnEnemyCounts) {
    EnemyCharacterController &twice = AddEnemy({22, 0, 0}), &once = AddEnemy({10, 0, 0}), &other = AddEnemy({23, 0, 0}),
                             &high = AddEnemy({22, 9, 0});
    SetAim(Way[2], 0, 0, Linked{Ref(&twice), Ref(&once), Ref(&high)});
    SetAim(Way[3], 0, 0, Linked{Ref(&twice), Ref(&once)});
    for (int i = 0; i < 2; ++i) Process();
    EXPECT_EQ(PointOf(twice), "W3");
    EXPECT_NEAR(twice.PointOfFailure()->LocalTime(), 1, 0.01f) << "as long as the laser is up";
    EXPECT_EQ(PointOf(once), "W2") << "he is behind the hero later";
    EXPECT_EQ(PointOf(high), "none");
    EXPECT_EQ(PointOf(other), "none") << "nobody has to shoot him";
    EXPECT_GT(other.ExposureSampleCount(), 0);
}

TEST_F(PointOfFailureTest, HeAimsToTheSideHeLooksTo) {
    EnemyCharacterController &right = AddEnemy({22, 0, 0}), &left = AddEnemy({1, 0, 0});
    SetAim(Way[2], 0, 0, Linked{Ref(&right), Ref(&left)});
    Process();
    EXPECT_EQ(PointOf(right), "W2");
    EXPECT_EQ(PointOf(left), "none");
    for (Level::Waypoint* each : Way.Waypoints) each->GetTransform().SetRotation(Math::FromEuler({0, -90, 0}));
    Process();
    EXPECT_EQ(PointOf(right), "none");
    EXPECT_EQ(PointOf(left), "W2");
}

TEST_F(PointOfFailureTest, OneCanAskWhomTheAimReaches) {
    EnemyCharacterController& enemy = AddEnemy({22, 0, 0});
    SetAim(Way[2], 0, 0, Linked{Ref(&enemy)});
    auto& section = SceneObject::Make("Section").Add<Section::SectionController>();
    SetField(section, "_StartingWaypoint", Ref(&Way[0]));
    const auto reached = section.DebugPreprocessPointsOfFailure(Way[2], 0.5f);
    ASSERT_FALSE(reached.empty());
    EXPECT_EQ(reached[0]->FindUpwards<EnemyCharacterController>(), &enemy);
    EXPECT_TRUE(section.DebugPreprocessPointsOfFailure(Way[1], 0.5f).empty()) << "he does not aim there";
}

TEST_F(PointOfFailureTest, APropThatKillsHimCounts) {
    EnemyCharacterController& enemy = AddEnemy({22, 2.4f, 0});
    SetAim(Way[2], 0, 0, Linked{Ref(&enemy)});
    Process();
    EXPECT_EQ(PointOf(enemy), "none");
    Put<SceneObject>("Props/Barrel", {21, 1, 0});
    Process();
    EXPECT_EQ(PointOf(enemy), "W2");
}

TEST_F(FailureTest, WhoIsMetTwiceShootsWhenHeIsPassedForTheLastTime) {
    SetAim(Way[3], 0, 0, {Ref<BaseNonPlayerCharacterController>(&First)});
    First.MarkVisibleFromSegment(Way[2]);
    First.MarkVisibleFromSegment(Way[3]);
    Second.MarkForDeath();
    EnemyCharacterController* shooter = nullptr;
    EXPECT_FALSE(Way[2].CheckForFailState(shooter));
    EXPECT_TRUE(Way[3].CheckForFailState(shooter));
    EXPECT_EQ(shooter, &First);
    First.MarkVisibleFromSegment(Way[2]);
    EXPECT_TRUE(Way[2].CheckForFailState(shooter)) << "on a path that goes round, each time is the last";
}
