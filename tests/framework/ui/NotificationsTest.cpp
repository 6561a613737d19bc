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
    float PositionY(int index) { return Toast(index).Get<RectTransform>()->AnchoredPosition().y; }
    int Count() { return Manager->GetTransform().ChildCount(); }

    TestWorld World;
    InGameNotificationManager* Manager;
};

TEST_F(Notifications, ThreeAreShownBelowEachOtherAndTheOthersWait) {
    for (const char* text : {"1", "2", "3", "4", "5"}) Show(text);
    EXPECT_EQ(Count(), 0) << "without a sequencer, no notification can be shown";
    StartSequencer();
    ASSERT_EQ(Count(), 3);
    EXPECT_EQ(Toast(0).Sound, "ding");
    EXPECT_EQ(PositionY(0), 0);
    EXPECT_EQ(PositionY(1), -50);
    EXPECT_EQ(PositionY(2), -100);

    Toast(0).SequenceAction->Complete();
    EXPECT_EQ(Count(), 3) << "the first toast must be reused";
    EXPECT_EQ(Toast(0).View().InfoText->Text(), "4");
    EXPECT_EQ(PositionY(0), -150);
    World.RunFrame();
    World.RunFrame();
    const float movingPosition = PositionY(1);
    EXPECT_GT(movingPosition, -50);
    World.RunFrame();
    EXPECT_EQ(PositionY(1), movingPosition + 6);
    World.RunFor(0.3);
    EXPECT_EQ(PositionY(1), 0);
    EXPECT_EQ(PositionY(2), -50);
    EXPECT_EQ(PositionY(0), -100);

    World.RunFor(3);
    Show("6");
    EXPECT_EQ(Count(), 3);
    World.RunFor(0.1);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(Notifications, ADestroyedToastIsReplacedByTheNextNotification) {
    StartSequencer();
    for (const char* text : {"1", "2", "3", "4"}) Show(text);
    DestroyNow(&Toast(1).GetSceneObject());
    Show("5");
    EXPECT_EQ(Count(), 3);
    EXPECT_EQ(Toast(2).View().InfoText->Text(), "4");
}

TEST_F(Notifications, EachTypeOfNotificationShowsItsTexts) {
    StartSequencer();
    Orvik::Core::Events::EventAggregator eventAggregator;
    Manager->RegisterListeners(&eventAggregator);
    const auto sprite = Content::Load<Sprite>("Sprites/coin");
    const Color red{1, 0, 0, 1};
    const auto readAndComplete = [&] {
        const InGameNotificationView& view = Toast(0).View();
        std::string contents;
        for (const auto& label : {view.TitleText, view.DescriptionText, view.InfoText})
            if (label->GetSceneObject().IsActive()) contents += label->Text() + "|";
        if (view.Icon->IsEnabled()) contents += "icon";
        Toast(0).SequenceAction->Complete();
        World.RunFrame();
        return contents;
    };
    eventAggregator.Trigger(CustomNotificationEvent("Title", "Text", sprite, red));
    EXPECT_EQ(Toast(0).View().TitleText->Color(), red);
    EXPECT_EQ(readAndComplete(), "Title|Text|icon");
    eventAggregator.Trigger(CustomNotificationEvent("Only info", nullptr));
    EXPECT_EQ(readAndComplete(), "Only info|");
    eventAggregator.Trigger(CustomLocalizedNotificationEvent("Window/Yes", "Window/No", nullptr, red));
    EXPECT_EQ(readAndComplete(), "Yes|No|") << "terms must replace the earlier plain texts";
    eventAggregator.Trigger(CustomLocalizedNotificationEvent("Window/Next", sprite));
    EXPECT_EQ(readAndComplete(), "Next|icon");
    const UniversalTranslation counted("{[n]} left", 0, {std::make_shared<IntLocalizeParam>("n", 7)});
    eventAggregator.Trigger(CustomUniversalNotificationEvent{{}, counted, nullptr});
    EXPECT_EQ(readAndComplete(), "7 left|");
    Manager->ShowNotification(std::make_unique<UniversalInGameNotification>(counted, "Window/No", red, nullptr));
    EXPECT_EQ(readAndComplete(), "7 left|No|");
    Manager->ShowNotification(std::make_unique<UniversalDescInGameNotification>("Window/No", counted, red, nullptr));
    EXPECT_EQ(readAndComplete(), "No|7 left|");

    Manager->UnRegisterListeners(&eventAggregator);
    EXPECT_EQ(eventAggregator.GetNumberOfHandlers(), 0);
}

}  // namespace
