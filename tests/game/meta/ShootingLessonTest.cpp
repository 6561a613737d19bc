#include <gtest/gtest.h>

#include "BuildSettings.h"
#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/scene/Loop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "engine/ui/Pointer.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/runs/RunData.h"
#include "game/flow/states/GameState.h"
#include "game/meta/tutorials/KelmarTutorials.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "tests/support/Consent.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Kelmar::KelmarGame;
using Kelmar::Gameplay::GameplayManager;
using Kelmar::Gameplay::GameState;
using Orvik::Saving::ADataStorage;

namespace {

// The whole game, from its first start on.
struct ShootingLessonTest : testing::Test {
    ShootingLessonTest() { Start(); }
    void Start() {
        World.reset();
        World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
        GrantAllConsents();
        Loop::Start("Scenes/Start");
        ASSERT_TRUE(World->RunUntil([] { return Gameplay() && Gameplay()->CurrentLevelInstance(); }, 0.001));
    }
    static GameplayManager* Gameplay() { return KelmarGame::Service<GameplayManager>(); }
    static bool IsLesson() { return KelmarGame::Service<Orvik::Tutorials::ITutorialsManager>()->IsTutorialActive(); }
    static ALabel* Bubble() {
        const SceneObject* bubble = Scenes::FindObject("Bubble");
        std::vector<ALabel*> labels;
        if (bubble) bubble->GetAllInTree(labels);
        return labels.empty() ? nullptr : labels.front();
    }
    static bool Says(std::string_view term) { return Bubble() && Bubble()->Text() == Localization::Translate(term); }
    static void Tap() {
        const Vec2 place = Vec2(static_cast<float>(Screen().Width), static_cast<float>(Screen().Height)) * Vec2(0.5f, 0.3f);
        Pointer::Press(place, PointerButton::Primary);
        Pointer::Release(place, PointerButton::Primary);
    }
    void PlayToTheFirstAim() {
        ASSERT_TRUE(World->RunUntil([] {
            if (GameState::Current() == &GameState::Menu()) Tap();
            return Gameplay()->Hero()->AimLaser().CurrentOpacity() > 0;
        }));
        World->RunFrame();
        World->RunFrame();
    }
    static void ExpectTheTextFits() {
        const std::string spoken = Localization::Language();
        for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
            ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
            EXPECT_LE(Bubble()->PreferredHeight(), Bubble()->Rectangle().LocalRect().height) << Bubble()->Text();
        }
        Localization::SetLanguage(spoken);
    }

    TemporaryDataFolder Saves;
    std::unique_ptr<TestWorld> World;
};

TEST_F(ShootingLessonTest, ANewPlayerLearnsToShootOnceByWordsThatFit) {
    PlayToTheFirstAim();
    ASSERT_TRUE(World->RunUntil([] { return Says("Lesson/Aim"); }));
    ExpectTheTextFits();
    Tap();
    World->RunFor(0.1);
    EXPECT_EQ(Gameplay()->CurrentRun()->NumEnemiesKilled, 0);
    EXPECT_TRUE(IsLesson()) << "he shall only watch";

    ASSERT_TRUE(World->RunUntil([] { return Says("Lesson/Shoot"); }));
    ExpectTheTextFits();
    const Vec3 place = Gameplay()->Hero()->RootTransform()->Position();
    World->RunFor(3);
    EXPECT_EQ(Gameplay()->Hero()->RootTransform()->Position(), place) << "the level waits for him";
    Tap();
    World->RunFrame();
    EXPECT_FALSE(IsLesson());
    EXPECT_GT(Time::Scale(), 0);
    EXPECT_TRUE(World->RunUntil([] { return Gameplay()->CurrentRun()->NumEnemiesKilled == 1; })) << "his first shot hits";
    World->RunFor(1);
    EXPECT_FALSE(IsLesson()) << "the next enemy is his own";
    EXPECT_EQ(World->ConsumeWarnings(), std::vector<std::string>());

    const auto text = Files::ReadText(ADataStorage::GetFilePath("tutorials", "dat"));
    ASSERT_TRUE(text);
    EXPECT_EQ(Orvik::Saving::Crypt(BuildSettings::TutorialsKeyPiece).Decrypt(*text), R"({"flags":["Shooting"]})") << "in players' files";
    Start();
    PlayToTheFirstAim();
    EXPECT_FALSE(IsLesson()) << "never again";
}

TEST_F(ShootingLessonTest, WhoLosesTheFirstLevelIsTaughtAgain) {
    PlayToTheFirstAim();
    ASSERT_TRUE(World->RunUntil([] { return Says("Lesson/Shoot"); }));
    World->RunFor(1);
    Tap();
    World->RunFrame();
    EXPECT_FALSE(IsLesson());
    ASSERT_TRUE(World->RunUntil([] { return GameState::Current() == &GameState::Failed(); })) << "he waits for the next lesson";
    Gameplay()->RestartLevelFromCheckpoint();
    PlayToTheFirstAim();
    EXPECT_TRUE(IsLesson());
}

TEST_F(ShootingLessonTest, ALevelThatEndsTakesItsLessonAlong) {
    PlayToTheFirstAim();
    EXPECT_TRUE(IsLesson());
    Gameplay()->RestartLevelFromCheckpoint();
    World->RunFor(0.1);
    EXPECT_FALSE(IsLesson());
    PlayToTheFirstAim();
    EXPECT_TRUE(IsLesson()) << "he has not shot yet";
}

TEST_F(ShootingLessonTest, AStepThatStopsTimeStillEnds) {
    auto& lesson = Content::Make<Kelmar::Tutorials::KelmarTutorialStepList>();
    Kelmar::Tutorials::KelmarTutorialStep& step = lesson.Steps().emplace_back();
    step.StepType = Orvik::Tutorials::TutorialStepType::WaitForSeconds;
    step.StopsTime = true;
    EXPECT_TRUE(KelmarGame::Service<Orvik::Tutorials::ITutorialsManager>()->TryStartTutorialIfReady(&lesson));
    World->RunFrame();
    EXPECT_EQ(Time::Scale(), 0);
    World->RunFor(0.5);
    EXPECT_FALSE(IsLesson());
    EXPECT_EQ(Time::Scale(), 1);
}

}  // namespace
