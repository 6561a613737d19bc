#include <gtest/gtest.h>

#include "engine/audio/AudioManager.h"
#include "engine/content/Content.h"
#include "engine/core/Value.h"
#include "engine/physics/BoxCollider.h"
#include "engine/platform/Application.h"
#include "engine/platform/Phone.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Loop.h"
#include "engine/ui/Controls.h"
#include "framework/ui/platform/FrameRate.h"
#include "framework/ui/platform/PhoneBridges.h"
#include "framework/ui/platform/SoundTriggers.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Sounds;
using namespace Orvik::Utils;
using namespace Orvik::Utils::FrameRateSetting;

namespace {

struct BridgesTest : testing::Test, RefTarget {
    TemporaryDataFolder Folder;
    TestWorld World;
};

TEST_F(BridgesTest, ThePlayerCanChooseTheFrameRate) {
    for (const auto& [savedRate, appliedRate] : {std::pair(FrameRateSetter::DefaultSaveValue, 60), {0, 60}, {-5, 60}, {30, 30}}) {
        Application::SetTargetFrameRate(60);
        Preferences::SetInt(FrameRateSetter::TargetFpsID, savedRate);
        FrameRateSetter::ApplySavedFrameRate();
        EXPECT_EQ(Application::TargetFrameRate(), appliedRate);
    }

    std::vector<int> reportedRates;
    FrameRateSetter::OnTargetFpsChanged().AddListener({this, [&reportedRates](int rate) { reportedRates.push_back(rate); }});
    SceneObject& object = SceneObject::Make("Row", {}, true);
    Button& button = object.Add<Button>();
    FrameRateAnimatedToggleDisplay& display = object.Add<FrameRateAnimatedToggleDisplay>();
    display.Button = &button;
    display.OnShowView(nullptr);
    for (int i = 0; i < 2; ++i) button.SignalClicked().Dispatch();
    EXPECT_EQ(reportedRates, (std::vector{60, 30}));
    EXPECT_EQ(FrameRateSetter::GetDefaultSavedFPSValue(), 30);
    display.OnHideView(nullptr);
    button.SignalClicked().Dispatch();
    EXPECT_EQ(reportedRates.size(), 2u);
}

TEST_F(BridgesTest, AButtonOpensItsWebAddress) {
    struct LoggingPhone : Phone {
        explicit LoggingPhone(std::string& log) : Log(log) {}
        void OpenUrl(const std::string& url) override { Log += url; }
        std::string& Log;
    };
    std::string log;
    Phone::Use(std::make_unique<LoggingPhone>(log));
    SceneObject& object = *Instantiate(Content::Load<SceneObject>("Ui/Links"));
    object.Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(log, "https://example.org");
    object.GetTransform().Child(0).Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(log, "https://example.org") << "a button without address must do nothing";
    World.RunFrame();
    EXPECT_FALSE(object.GetTransform().Child(0).GetSceneObject().IsActive());
    EXPECT_TRUE(object.IsActive()) << "the setting for the other platform must be ignored";
    Phone::Use(nullptr);
}

class TestCollisionSound : public PlaySoundOnCollision {
public:
    static void Describe(TypeBuilder<TestCollisionSound>& type) { type.Base<PlaySoundOnCollision>(); }
    using PlaySoundOnCollision::OnCollisionBegan;
    bool Filter(const Collision&) override { return AcceptsCollisions; }
    void TriggerEvent() override { ++EventCount; }
    bool AcceptsCollisions = false;
    int EventCount = 0;
};

TEST_F(BridgesTest, ClicksAnimationsAndCollisionsPlaySounds) {
    Instantiate(Content::Load<SceneObject>("Audio/Sounds"));
    const auto stopIfPlaying = [](std::string_view group) {  // returns whether the group was playing
        const bool isPlaying = AudioManager::IsPlaying(group);
        AudioManager::Stop(group);
        return isPlaying;
    };
    SceneObject& object = SceneObject::Make("Things", {}, true);
    Button& button = object.Add<Button>();
    ButtonSound& sound = object.Add<ButtonSound>();
    sound.GroupName = "low";
    button.SignalClicked().Dispatch();
    EXPECT_TRUE(stopIfPlaying("low"));
    object.SetActive(false);  // e.g. because the click has closed the window of the button
    button.SignalClicked().Dispatch();
    EXPECT_TRUE(stopIfPlaying("low"));
    object.SetActive(true);
    sound.SetEnabled(false);
    button.SignalClicked().Dispatch();
    EXPECT_FALSE(stopIfPlaying("low"));

    AnimatorTriggerSounds& animationSounds = object.Add<AnimatorTriggerSounds>();
    animationSounds.Sounds = {{"low", "", 1}, {"high", "  ", 1, 2}};
    for (const auto& [index, isLowPlayed, isHighPlayed] :
         {std::tuple(-1, false, false), {0, true, false}, {1, false, true}, {2, false, false}}) {
        animationSounds.GetType().Call(animationSounds, "PlaySound", Value(index));
        EXPECT_EQ(stopIfPlaying("low"), isLowPlayed) << index;
        EXPECT_EQ(stopIfPlaying("high"), isHighPlayed) << index;
    }
    animationSounds.GetType().Call(animationSounds, "PlaySpecificSound", Value("once"));
    EXPECT_TRUE(stopIfPlaying("once"));

    RegisterType<TestCollisionSound>();
    TestCollisionSound& collisionSound = object.Add<TestCollisionSound>();
    collisionSound.GroupName = "high";
    BoxCollider& box = object.Add<BoxCollider>();
    for (const bool isAccepted : {false, true}) {
        collisionSound.AcceptsCollisions = isAccepted;
        collisionSound.OnCollisionBegan({box, box, Vec3(0)});
        EXPECT_EQ(stopIfPlaying("high"), isAccepted);
        EXPECT_EQ(collisionSound.EventCount, isAccepted);
    }
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

}  // namespace
