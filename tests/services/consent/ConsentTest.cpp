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
    std::string Asked() {  // the question that stands there, with its buttons
        const auto* question = Scenes::FindFirst<ConsentController>();
        std::vector<Button*> buttons;
        if (question) question->GetSceneObject().GetAllInTree(buttons);
        std::string asked = question ? question->Name() : "";
        for (const Button* button : buttons) asked += " " + button->Name();
        return asked;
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
    EXPECT_EQ(Asked(), "Terms(Clone) Accept Privacy Service");
    EXPECT_EQ(Manager->GetLoadingProgress(), 0);
    Button& accept = *Scenes::FindObject("Accept")->Get<Button>();
    accept.SignalClicked().Dispatch();
    accept.SignalClicked().Dispatch();  // two taps in one frame
    World.RunFrame();
    EXPECT_TRUE(ConsentManager::PPToSConsentReceived());
    EXPECT_EQ(Asked(), "PersonalAdverts(Clone) Reject Accept");
    World.RunFor(1);
    EXPECT_TRUE(Manager);
    Click("Accept");
    World.RunFrame();
    EXPECT_TRUE(ConsentManager::PersonalizedAdsConsentReceived());
    EXPECT_FALSE(Manager) << "it goes";

    Start();
    World.RunFrame();
    EXPECT_EQ(Asked(), "");
    EXPECT_FALSE(Manager);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(Consent, ASecondTapAnswersNothingUnread) {
    const auto edge = [](std::string_view name, bool upper) {
        const RectTransform& button = *RectTransform::From(&Scenes::FindObject(name)->GetTransform());
        return button.PointToWorld({0, upper ? button.LocalRect().Max().y : button.LocalRect().y, 0}).y;
    };
    Start();
    World.RunFor(1);  // the card has popped up
    const float upperEdge = edge("Accept", true);
    Click("Accept");
    for (int i = 0; i < 30; ++i, World.RunFor(1 / 60.0))
        for (const char* answer : {"Accept", "Reject"}) ASSERT_GE(edge(answer, false), upperEdge) << answer << " in frame " << i;
}

TEST_F(Consent, WhoLeavesWithoutAnAnswerHasNotAgreed) {
    Start();
    Click("Accept");
    DestroyNow(&Manager->GetSceneObject());
    Start();
    World.RunFrame();
    EXPECT_FALSE(Manager);
    EXPECT_FALSE(ConsentManager::PersonalizedAdsConsentReceived());
}

TEST_F(Consent, WhoDeclinesHasNotAgreed) {
    Start();
    Click("Accept");
    Click("Reject");
    EXPECT_FALSE(ConsentManager::PersonalizedAdsConsentReceived());
}

TEST_F(Consent, APopupNeedsItsButtons) {
    SceneObject::Make("Bare").Add<ConsentController>();
    const std::vector<std::string> faults = World.ConsumeWarnings();
    ASSERT_EQ(faults.size(), 1u);
    EXPECT_NE(faults.front().find("AcceptButton reference missing"), std::string::npos);
}

}  // namespace
