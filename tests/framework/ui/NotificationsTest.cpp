#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "framework/ui/notifications/InGameNotificationManager.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::CustomUI::InGameNotifications;
using namespace Orvik::LocalizationUtils::UniversalTranslation;
using Orvik::Core::AGame;
using Orvik::SequenceActions::ISequencer;

namespace {

class TestToast : public AInGameNotificationController {
public:
    static void Describe(TypeBuilder<TestToast>& type) { type.Base<AInGameNotificationController>().Field<&TestToast::_view>("_view"); }
    InGameNotificationView& View() override { return *_view; }
    void StartAnimation(ISequencer& sequencer, const std::string& onCompleteSoundName) override {
        Sound = onCompleteSoundName;
        TweenSequence show = Tweens::Sequence(*this);
        show.AppendInterval(1);
        SequenceAction = std::make_shared<Orvik::SequenceActions::Actions::TweenSequenceAction>(show);
        SequenceAction->OnComplete.Add({this, &TestToast::OnSequenceComplete});
        sequencer.AddSingleImmediate(SequenceAction);
    }
    std::string Sound;

private:
    Ref<InGameNotificationView> _view;
};

struct Notifications : testing::Test {
    Notifications() {
        RegisterType<TestToast>();
        SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
        Manager = Instantiate(Content::Load<InGameNotificationManager>("Ui/Toasts"));
    }
    void StartSequencer() {
        SceneObject::Make("Sequencer").Add<Orvik::SequenceActions::RegisterISequencer>();
        World.RunFrame();
    }
    void Show(const std::string& text) {
        AGame::Service<IInGameNotificationManager>()->ShowNotification(std::make_unique<InGameInfoNotification>(text, nullptr));
    }
    TestToast& Toast(int index) { return *Manager->GetTransform().Child(index).Get<TestToast>(); }
    float Height(int index) { return Toast(index).Get<RectTransform>()->AnchoredPosition().y; }
    int Count() { return Manager->GetTransform().ChildCount(); }

    TestWorld World;
    InGameNotificationManager* Manager;
};

TEST_F(Notifications, AFewStandBelowEachOtherAndTheOthersWait) {
    for (const char* text : {"1", "2", "3", "4", "5"}) Show(text);
    EXPECT_EQ(Count(), 0) << "nobody could play them yet";
    StartSequencer();
    ASSERT_EQ(Count(), 3);
    EXPECT_EQ(Toast(0).Sound, "ding");
    EXPECT_EQ(Height(0), 0);
    EXPECT_EQ(Height(1), -50);
    EXPECT_EQ(Height(2), -100);

    Toast(0).SequenceAction->Complete();
    EXPECT_EQ(Count(), 3) << "it serves again";
    EXPECT_EQ(Toast(0).View().InfoText->Text(), "4");
    EXPECT_EQ(Height(0), -150);
    World.RunFrame();
    World.RunFrame();
    const float climbed = Height(1);
    EXPECT_GT(climbed, -50);
    World.RunFrame();
    EXPECT_EQ(Height(1), climbed + 6);
    World.RunFor(0.3);
    EXPECT_EQ(Height(1), 0);
    EXPECT_EQ(Height(2), -50);
    EXPECT_EQ(Height(0), -100);

    World.RunFor(3);
    Show("6");
    EXPECT_EQ(Count(), 3);
    World.RunFor(0.1);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(Notifications, AToastThatIsDestroyedMakesRoom) {
    StartSequencer();
    for (const char* text : {"1", "2", "3", "4"}) Show(text);
    DestroyNow(&Toast(1).GetSceneObject());
    Show("5");
    EXPECT_EQ(Count(), 3);
    EXPECT_EQ(Toast(2).View().InfoText->Text(), "4");
}

TEST_F(Notifications, EachKindShowsItsTexts) {
    StartSequencer();
    Orvik::Core::Events::EventAggregator bus;
    Manager->RegisterListeners(&bus);
    const auto sprite = Content::Load<Sprite>("Sprites/coin");
    const Color red{1, 0, 0, 1};
    const auto see = [&] {
        const InGameNotificationView& view = Toast(0).View();
        std::string seen;
        for (const auto& label : {view.TitleText, view.DescriptionText, view.InfoText})
            if (label->GetSceneObject().IsActive()) seen += label->Text() + "|";
        if (view.Icon->IsEnabled()) seen += "icon";
        Toast(0).SequenceAction->Complete();
        World.RunFrame();
        return seen;
    };
    bus.Trigger(CustomNotificationEvent("Title", "Text", sprite, red));
    EXPECT_EQ(Toast(0).View().TitleText->Color(), red);
    EXPECT_EQ(see(), "Title|Text|icon");
    bus.Trigger(CustomNotificationEvent("Only info", nullptr));
    EXPECT_EQ(see(), "Only info|");
    bus.Trigger(CustomLocalizedNotificationEvent("Window/Yes", "Window/No", nullptr, red));
    EXPECT_EQ(see(), "Yes|No|") << "the terms write again where texts stood";
    bus.Trigger(CustomLocalizedNotificationEvent("Window/Next", sprite));
    EXPECT_EQ(see(), "Next|icon");
    const UniversalTranslation counted("{[n]} left", 0, {std::make_shared<IntLocalizeParam>("n", 7)});
    bus.Trigger(CustomUniversalNotificationEvent{{}, counted, nullptr});
    EXPECT_EQ(see(), "7 left|");
    Manager->ShowNotification(std::make_unique<UniversalInGameNotification>(counted, "Window/No", red, nullptr));
    EXPECT_EQ(see(), "7 left|No|");
    Manager->ShowNotification(std::make_unique<UniversalDescInGameNotification>("Window/No", counted, red, nullptr));
    EXPECT_EQ(see(), "No|7 left|");

    Manager->UnRegisterListeners(&bus);
    EXPECT_EQ(bus.GetNumberOfHandlers(), 0);
}

}  // namespace
