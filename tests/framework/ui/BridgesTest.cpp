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

TEST_F(BridgesTest, ThePlayerChoosesTheFrameRate) {
    for (const auto& [stored, applied] : {std::pair(FrameRateSetter::DefaultSaveValue, 60), {0, 60}, {-5, 60}, {30, 30}}) {
        Application::SetTargetFrameRate(60);
        Preferences::SetInt(FrameRateSetter::TargetFpsID, stored);
        FrameRateSetter::ApplySavedFrameRate();
        EXPECT_EQ(Application::TargetFrameRate(), applied);
    }

    std::vector<int> told;
    FrameRateSetter::OnTargetFpsChanged().AddListener({this, [&told](int rate) { told.push_back(rate); }});
    SceneObject& object = SceneObject::Make("Row", {}, true);
    Button& button = object.Add<Button>();
    FrameRateAnimatedToggleDisplay& display = object.Add<FrameRateAnimatedToggleDisplay>();
    display.Button = &button;
    display.OnShowView(nullptr);
    for (int i = 0; i < 2; ++i) button.SignalClicked().Dispatch();
    EXPECT_EQ(told, (std::vector{60, 30}));
    EXPECT_EQ(FrameRateSetter::GetDefaultSavedFPSValue(), 30);
    display.OnHideView(nullptr);
    button.SignalClicked().Dispatch();
    EXPECT_EQ(told.size(), 2u);
}

TEST_F(BridgesTest, AButtonOpensItsAddress) {
    struct Recorder : Phone {
        explicit Recorder(std::string& log) : Log(log) {}
        void OpenAddress(const std::string& address) override { Log += address; }
        std::string& Log;
    };
    std::string log;
    Phone::Use(std::make_unique<Recorder>(log));
    SceneObject& object = *Instantiate(Content::Load<SceneObject>("Ui/Links"));
    object.Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(log, "https://example.org");
    object.GetTransform().Child(0).Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(log, "https://example.org") << "one without address does nothing";
    World.RunFrame();
    EXPECT_FALSE(object.GetTransform().Child(0).GetSceneObject().IsActive());
    EXPECT_TRUE(object.IsActive()) << "the other platform's flag does not count here";
    Phone::Use(nullptr);
}

class Bump : public PlaySoundOnCollision {
public:
    static void Describe(TypeBuilder<Bump>& type) { type.Base<PlaySoundOnCollision>(); }
    using PlaySoundOnCollision::OnCollisionBegan;
    bool Filter(const Collision&) override { return Passes; }
    void TriggerEvent() override { ++Events; }
    bool Passes = false;
    int Events = 0;
};

TEST_F(BridgesTest, SoundsAnswerClicksClipsAndCollisions) {
    Instantiate(Content::Load<SceneObject>("Audio/Sounds"));
    const auto played = [](std::string_view group) {
        const bool isPlaying = AudioManager::IsPlaying(group);
        AudioManager::Stop(group);
        return isPlaying;
    };
    SceneObject& object = SceneObject::Make("Things", {}, true);
    Button& button = object.Add<Button>();
    ButtonSound& sound = object.Add<ButtonSound>();
    sound.GroupName = "low";
    button.SignalClicked().Dispatch();
    EXPECT_TRUE(played("low"));
    object.SetActive(false);  // by its own click, say
    button.SignalClicked().Dispatch();
    EXPECT_TRUE(played("low"));
    object.SetActive(true);
    sound.SetEnabled(false);
    button.SignalClicked().Dispatch();
    EXPECT_FALSE(played("low"));

    AnimatorTriggerSounds& clips = object.Add<AnimatorTriggerSounds>();
    clips.Sounds = {{"low", "", 1}, {"high", "  ", 1, 2}};
    for (const auto& [index, low, high] : {std::tuple(-1, false, false), {0, true, false}, {1, false, true}, {2, false, false}}) {
        clips.GetType().Call(clips, "PlaySound", Value(index));
        EXPECT_EQ(played("low"), low) << index;
        EXPECT_EQ(played("high"), high) << index;
    }
    clips.GetType().Call(clips, "PlaySpecificSound", Value("once"));
    EXPECT_TRUE(played("once"));

    RegisterType<Bump>();
    Bump& bump = object.Add<Bump>();
    bump.GroupName = "high";
    BoxCollider& box = object.Add<BoxCollider>();
    for (const bool passes : {false, true}) {
        bump.Passes = passes;
        bump.OnCollisionBegan({box, box, Vec3(0)});
        EXPECT_EQ(played("high"), passes);
        EXPECT_EQ(bump.Events, passes);
    }
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

}  // namespace
