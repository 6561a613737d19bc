#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Controls.h"
#include "services/consent/ConsentManager.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Orvik::Consent::ConsentController;
using Orvik::Consent::ConsentManager;

namespace {

struct Consent : testing::Test {
    void Start() {
        Manager = Instantiate(Content::Load<ConsentManager>("Managers/Consent"));
        SceneObject::Make("Loader").Add<Component>().StartRoutine(Manager->LoadingRoutine());
        World.RunFrame();
        World.RunFrame();
    }
    std::string DescribeQuestion() {  // the names of the visible question and its buttons, or an empty string
        const auto* question = Scenes::FindFirst<ConsentController>();
        if (!question) return "";
        std::vector<Button*> buttons;
        question->GetSceneObject().GetAllInTree(buttons);
        std::string description = question->Name();
        for (const Button* button : buttons) description += " " + button->Name();
        return description;
    }
    void Click(std::string_view name) {
        Scenes::FindObject(name)->Get<Button>()->SignalClicked().Dispatch();
        World.RunFrame();
    }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    Ref<ConsentManager> Manager;
};

TEST_F(Consent, IsAskedForOnce) {
    Start();
    EXPECT_EQ(DescribeQuestion(), "Terms(Clone) Accept Privacy Service");
    EXPECT_EQ(Manager->GetLoadingProgress(), 0);
    Button& accept = *Scenes::FindObject("Accept")->Get<Button>();
    accept.SignalClicked().Dispatch();
    accept.SignalClicked().Dispatch();  // a second tap in the same frame is ignored
    World.RunFrame();
    EXPECT_TRUE(ConsentManager::PPToSConsentReceived());
    EXPECT_EQ(DescribeQuestion(), "PersonalAdverts(Clone) Reject Accept");
    World.RunFor(1);
    EXPECT_TRUE(Manager);
    Click("Accept");
    World.RunFrame();
    EXPECT_TRUE(ConsentManager::PersonalizedAdsConsentReceived());
    EXPECT_FALSE(Manager) << "the manager is destroyed after the last answer";

    Start();
    World.RunFrame();
    EXPECT_EQ(DescribeQuestion(), "");
    EXPECT_FALSE(Manager);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(Consent, ADoubleTapDoesNotAnswerTheNextQuestion) {
    const auto findButton = [](std::string_view name) -> const RectTransform& {
        return *RectTransform::From(&Scenes::FindObject(name)->GetTransform());
    };
    const auto topOf = [](const RectTransform& button) { return button.PointToWorld({0, button.LocalRect().Max().y, 0}).y; };
    const auto bottomOf = [](const RectTransform& button) { return button.PointToWorld({0, button.LocalRect().y, 0}).y; };
    Start();
    World.RunFor(1);  // until the question has popped up
    const float topOfTappedButton = topOf(findButton("Accept"));
    Click("Accept");

    // For half a second, the new buttons are above the tapped one, so that a second tap at the same position hits none of them.
    for (int i = 0; i < 30; ++i) {
        for (const char* answer : {"Accept", "Reject"})
            ASSERT_GE(bottomOf(findButton(answer)), topOfTappedButton) << answer << " in frame " << i;
        World.RunFor(1 / 60.0);
    }
}

TEST_F(Consent, QuittingWithoutAnAnswerMeansNoConsent) {
    Start();
    Click("Accept");
    DestroyNow(&Manager->GetSceneObject());
    Start();
    World.RunFrame();
    EXPECT_FALSE(Manager);
    EXPECT_FALSE(ConsentManager::PersonalizedAdsConsentReceived());
}

TEST_F(Consent, RejectingMeansNoConsent) {
    Start();
    Click("Accept");
    Click("Reject");
    EXPECT_FALSE(ConsentManager::PersonalizedAdsConsentReceived());
}

TEST_F(Consent, APopupWithoutButtonsLogsAnError) {
    SceneObject::Make("Bare").Add<ConsentController>();
    const std::vector<std::string> warnings = World.ConsumeWarnings();
    ASSERT_EQ(warnings.size(), 1u);
    EXPECT_NE(warnings.front().find("AcceptButton reference missing"), std::string::npos);
}

}  // namespace
