#include <gtest/gtest.h>

#include "BuildSettings.h"
#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/render/Camera.h"
#include "engine/scene/Loop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/runs/RunData.h"
#include "game/flow/states/GameState.h"
#include "game/flow/time/TutorialPauseEvents.h"
#include "game/meta/tutorials/KelmarTutorials.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "tests/support/Consent.h"
#include "tests/support/TapBot.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Kelmar::KelmarGame;
using Kelmar::Gameplay::GameplayManager;
using Kelmar::Gameplay::GameState;
using Orvik::Saving::ADataStorage;

namespace {

// Starts the whole game. In the first start, there is no saved progress.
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
    static bool IsLessonActive() { return KelmarGame::Service<Orvik::Tutorials::ITutorialsManager>()->IsTutorialActive(); }
    static ALabel* FindBubbleLabel() {  // null if there is no speech bubble
        const SceneObject* bubble = Scenes::FindObject("Bubble");
        std::vector<ALabel*> labels;
        if (bubble) bubble->GetAllInTree(labels);
        return labels.empty() ? nullptr : labels.front();
    }
    static bool IsBubbleShowing(std::string_view term) {
        const ALabel* label = FindBubbleLabel();
        return label && label->Text() == Localization::Translate(term);
    }
    static bool IsInView(const SceneObject& object) {
        const RectTransform& rectangle = *RectTransform::From(&object.GetTransform());
        const auto toView = [&](Vec2 corner) { return Camera::Main()->WorldToViewport(rectangle.PointToWorld(Vec3(corner, 0))); };
        const Vec3 min = toView(rectangle.LocalRect().Min()), max = toView(rectangle.LocalRect().Max());
        return min.x >= 0 && min.y >= 0 && max.x <= 1 && max.y <= 1;
    }
    static float HelpOpacity() { return Scenes::FindObject("Bubble")->FindUpwards<CanvasGroup>()->Alpha(); }
    static void TapScreen() {
        const Vec2 position = Vec2(static_cast<float>(Screen().Width), static_cast<float>(Screen().Height)) * Vec2(0.5f, 0.3f);
        Pointer::Press(position, PointerButton::Primary);
        Pointer::Release(position, PointerButton::Primary);
    }
    void PlayUntilTheHeroAims() {
        ASSERT_TRUE(World->RunUntil([] {
            if (GameState::Current() == &GameState::Menu()) TapScreen();
            return Gameplay()->Hero()->AimLaser().CurrentOpacity() > 0;
        }));
        World->RunFrame();
        World->RunFrame();
    }
    static void ExpectTextFitsInEveryLanguage() {
        const std::string currentLanguage = Localization::Language();
        for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
            ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
            EXPECT_LE(FindBubbleLabel()->PreferredHeight(), FindBubbleLabel()->Rectangle().LocalRect().height) << FindBubbleLabel()->Text();
        }
        Localization::SetLanguage(currentLanguage);
    }

    TemporaryDataFolder Saves;
    std::unique_ptr<TestWorld> World;
};

TEST_F(ShootingLessonTest, ANewPlayerLearnsToShootOnce) {
    PlayUntilTheHeroAims();
    ASSERT_TRUE(World->RunUntil([] { return IsBubbleShowing("Lesson/Aim"); }));
    ExpectTextFitsInEveryLanguage();
    TapScreen();
    World->RunFor(0.1);
    EXPECT_EQ(Gameplay()->CurrentRun()->NumEnemiesKilled, 0);
    EXPECT_TRUE(IsLessonActive()) << "taps have no effect during the first step";

    ASSERT_TRUE(World->RunUntil([] { return IsBubbleShowing("Lesson/Shoot"); }));
    ExpectTextFitsInEveryLanguage();
    const Vec3 heroPosition = Gameplay()->Hero()->RootTransform()->Position();
    World->RunFor(3);
    EXPECT_EQ(Gameplay()->Hero()->RootTransform()->Position(), heroPosition) << "the level waits for the player's shot";
    EXPECT_EQ(HelpOpacity(), 1);
    TapScreen();
    World->RunFrame();
    EXPECT_FALSE(IsLessonActive());
    EXPECT_GT(Time::Scale(), 0);
    EXPECT_TRUE(World->RunUntil([] { return Gameplay()->CurrentRun()->NumEnemiesKilled == 1; })) << "the first shot hits";
    World->RunFor(1);
    EXPECT_FALSE(IsLessonActive()) << "there is no lesson for the second enemy";
    EXPECT_EQ(World->ConsumeWarnings(), std::vector<std::string>());

    const auto text = Files::ReadText(ADataStorage::GetFilePath("tutorials", "dat"));
    ASSERT_TRUE(text);
    EXPECT_EQ(Orvik::Saving::Crypt(BuildSettings::TutorialsKeyPiece).Decrypt(*text), R"({"flags":["Shooting"]})")
        << "the format of existing saves";
    Start();
    PlayUntilTheHeroAims();
    EXPECT_FALSE(IsLessonActive()) << "the lesson is not repeated";
}

TEST_F(ShootingLessonTest, APlayerWhoFiresInTimeSeesNoHelp) {
    PlayUntilTheHeroAims();
    ASSERT_TRUE(World->RunUntil([] { return IsBubbleShowing("Lesson/Shoot"); }));
    World->RunFor(0.4);
    EXPECT_EQ(HelpOpacity(), 0);
    TapScreen();
    World->RunFrame();
    EXPECT_FALSE(IsLessonActive());
    EXPECT_TRUE(World->RunUntil([] { return Gameplay()->CurrentRun()->NumEnemiesKilled == 1; }));
}

TEST_F(ShootingLessonTest, TheLessonIsRepeatedIfTheFirstLevelIsLost) {
    PlayUntilTheHeroAims();
    ASSERT_TRUE(World->RunUntil([] { return IsBubbleShowing("Lesson/Shoot"); }));
    World->RunFor(1);
    TapScreen();
    World->RunFrame();
    EXPECT_FALSE(IsLessonActive());
    ASSERT_TRUE(World->RunUntil([] { return GameState::Current() == &GameState::Failed(); })) << "the lesson must not stop the level";
    Gameplay()->RestartLevelFromCheckpoint();
    PlayUntilTheHeroAims();
    EXPECT_TRUE(IsLessonActive());
}

TEST_F(ShootingLessonTest, TheLessonEndsWithItsLevel) {
    PlayUntilTheHeroAims();
    EXPECT_TRUE(IsLessonActive());
    Gameplay()->RestartLevelFromCheckpoint();
    World->RunFor(0.1);
    EXPECT_FALSE(IsLessonActive());
    PlayUntilTheHeroAims();
    EXPECT_TRUE(IsLessonActive()) << "the lesson is repeated until the player has fired";
}

TEST_F(ShootingLessonTest, TheNextHintStaysInViewWithItsText) {
    PlayUntilTheHeroAims();
    ASSERT_TRUE(World->RunUntil([] { return IsBubbleShowing("Lesson/Shoot"); }));
    World->RunFor(0.4);
    TapScreen();
    const auto findHint = [] { return Scenes::FindFirst<Entities::TimeScale::TutorialPauseEvents::TutorialPauseEventDisplay>(); };
    ASSERT_TRUE(World->RunUntil([&] { return findHint() != nullptr; }));
    World->RunFrame();

    while (const auto* hint = findHint()) {
        const SceneObject& bubble = hint->GetTransform().Child(0).GetSceneObject();
        EXPECT_TRUE(IsInView(bubble));
        EXPECT_EQ(TapBot::FindInTree(bubble, "Text")->Get<ALabel>()->Text(), Localization::Translate("Hints/InTime"));
        World->RunFrame();
    }
}

TEST_F(ShootingLessonTest, ATutorialStepThatStopsTimeStillEnds) {
    auto& lesson = Content::Make<Kelmar::Tutorials::KelmarTutorialStepList>();
    Kelmar::Tutorials::KelmarTutorialStep& step = lesson.Steps().emplace_back();
    step.StepType = Orvik::Tutorials::TutorialStepType::WaitForSeconds;
    step.StopsTime = true;
    EXPECT_TRUE(KelmarGame::Service<Orvik::Tutorials::ITutorialsManager>()->TryStartTutorialIfReady(&lesson));
    World->RunFrame();
    EXPECT_EQ(Time::Scale(), 0);
    World->RunFor(0.5);
    EXPECT_FALSE(IsLessonActive());
    EXPECT_EQ(Time::Scale(), 1);
}

}  // namespace
