#include <gtest/gtest.h>

#include <algorithm>

#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioManager.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/SoundClip.h"
#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/SaveData.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "game/playback/sounds/SoundManager.h"
#include "game/playback/sounds/SoundModel.h"
#include "game/playback/sounds/ToggleSoundButton.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar::Sound;

namespace {

class TestToggle : public Orvik::StateControls::Toggle::AToggleableBehaviour {
public:
    static void Describe(TypeBuilder<TestToggle>& type) { type.Base<AToggleableBehaviour>(); }
    void UpdateState() override {}
};

class TestSoundModel : public SoundModel {
public:
    static void Describe(TypeBuilder<TestSoundModel>& type) {
        type.Base<SoundModel>().Field<&TestSoundModel::Drum>("Drum").Field<&TestSoundModel::Flute>("Flute");
    }
    Ref<SoundClip> Drum, Flute;
};

struct SoundsTest : testing::Test {
    SoundsTest() {
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        Instantiate(Content::Load<SceneObject>("Audio/AudioManager"));
        Sounds = Instantiate(Content::Load<SceneObject>("Managers/Sounds"))->Get<SoundManager>();
    }
    static std::string MutedBuses() {
        std::string names;
        for (const AudioMixer::Bus& bus : AudioMixer::Current()->Buses())
            if (bus.IsMuted) names += bus.Name + " ";
        return names;
    }
    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    SoundManager* Sounds;
};

}  // namespace

TEST_F(SoundsTest, MutesMusicAndEffectsSeparately) {
    Sounds->SetMuteEffects(true);
    EXPECT_EQ(MutedBuses(), "Effects ");
    Sounds->SetMuteMusic(true);
    Sounds->SetMuteEffects(false);
    EXPECT_EQ(MutedBuses(), "Music Comics ");
}

TEST_F(SoundsTest, MutedMusicStaysMutedAfterARestart) {
    const auto isAudible = [this] {
        World.RunFor(0.3);
        return std::ranges::any_of(AudioDevice::Instance().RenderedSamples(), [](float sample) { return sample != 0; });
    };
    AudioManager::Play("game");
    EXPECT_TRUE(isAudible());
    Sounds->SetMuteMusic(true);
    Kelmar::Data::SaveData::AppDataDS().Save();
    EXPECT_FALSE(isAudible());
    for (const char* bus : {"Music", "Comics"}) AudioManager::MuteBus(bus, false);
    Sounds->StartRoutine(Kelmar::Data::SaveData::LoadAsync());
    EXPECT_TRUE(World.RunUntil(&Kelmar::Data::SaveData::IsLoaded, 0.001));
    EXPECT_FALSE(isAudible());
}

TEST_F(SoundsTest, ComicsFadeOutAllOtherSounds) {
    Sounds->FadeAllExceptComics(false);
    World.RunFor(0.4);
    EXPECT_EQ(AudioManager::BusVolume("Music"), 0);
    EXPECT_EQ(AudioManager::BusVolume("Comics"), 1);
    Sounds->FadeAllExceptComics(true);
    World.RunFor(0.4);
    EXPECT_EQ(AudioManager::BusVolume("Music"), 1);
}

TEST_F(SoundsTest, ASoundModelLoadsItsClipsOnDemand) {
    SceneObject& object = SceneObject::Make("Band");
    object.SetActive(false);
    auto& soundModel = object.Add<TestSoundModel>();
    SetField(soundModel, "_PropertyNames", std::vector<std::string>{"Drum", "Flute"});
    SetField(soundModel, "_Paths", std::vector<std::string>{"Sounds/coin", "Sounds/jump"});
    SetField(soundModel, "_IgnoredProperties", std::vector<std::string>{"Flute"});
    object.SetActive(true);
    EXPECT_EQ(SoundModel::Instance(), &soundModel);
    EXPECT_FALSE(soundModel.Flute);
    ASSERT_TRUE(soundModel.Drum);
    EXPECT_EQ(soundModel.Drum->Length(), 0);
    const Ref<SoundClip> coin = soundModel.Inicialize(soundModel.Drum);
    EXPECT_EQ(coin, Content::Load<SoundClip>("Sounds/coin"));
    EXPECT_EQ(soundModel.Drum, coin);
    EXPECT_EQ(soundModel.Inicialize(coin), coin);
}

TEST_F(SoundsTest, ASoundButtonShowsWhetherMusicIsAudible) {
    SceneObject& object = SceneObject::Make("Music");
    object.SetActive(false);
    auto& button = object.Add<Button>();
    auto& stateToggle = object.Add<TestToggle>();
    auto& toggle = object.Add<ToggleSoundButton>();
    SetField(toggle, "_SoundToggle", Ref<Orvik::StateControls::Toggle::AToggleableBehaviour>(&stateToggle));
    SetField(toggle, "_MuteOption", ToggleSoundButton::MuteOptions::MuteMusic);
    object.SetActive(true);
    EXPECT_TRUE(stateToggle.State());
    Sounds->SetMuteAll(true);
    EXPECT_FALSE(stateToggle.State());
    button.SignalClicked().Dispatch();
    EXPECT_TRUE(Sounds->GetMuteMusic());
    Sounds->SetMuteAll(false);
    EXPECT_FALSE(stateToggle.State());
    button.SignalClicked().Dispatch();
    EXPECT_TRUE(stateToggle.State());
}
