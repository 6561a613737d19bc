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

class Lamp : public Orvik::StateControls::Toggle::AToggleableBehaviour {
public:
    static void Describe(TypeBuilder<Lamp>& type) { type.Base<AToggleableBehaviour>(); }
    void UpdateState() override {}
};

class Band : public SoundModel {
public:
    static void Describe(TypeBuilder<Band>& type) { type.Base<SoundModel>().Field<&Band::Drum>("Drum").Field<&Band::Flute>("Flute"); }
    Ref<SoundClip> Drum, Flute;
};

struct SoundsTest : testing::Test {
    SoundsTest() {
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        Instantiate(Content::Load<SceneObject>("Audio/AudioManager"));
        Sounds = Instantiate(Content::Load<SceneObject>("Managers/Sounds"))->Get<SoundManager>();
    }
    static std::string Muted() {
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

TEST_F(SoundsTest, EverythingThatIsNoMusicIsAnEffect) {
    Sounds->SetMuteEffects(true);
    EXPECT_EQ(Muted(), "Effects ");
    Sounds->SetMuteMusic(true);
    Sounds->SetMuteEffects(false);
    EXPECT_EQ(Muted(), "Music Comics ");
}

TEST_F(SoundsTest, WhatIsSwitchedOffStaysSoInTheNextRun) {
    const auto isHeard = [this] {
        World.RunFor(0.3);
        return std::ranges::any_of(AudioDevice::Instance().RenderedSamples(), [](float each) { return each != 0; });
    };
    AudioManager::Play("game");
    EXPECT_TRUE(isHeard());
    Sounds->SetMuteMusic(true);
    Kelmar::Data::SaveData::AppDataDS().Save();
    EXPECT_FALSE(isHeard());
    for (const char* bus : {"Music", "Comics"}) AudioManager::MuteBus(bus, false);
    Sounds->StartRoutine(Kelmar::Data::SaveData::LoadAsync());
    EXPECT_TRUE(World.RunUntil(&Kelmar::Data::SaveData::IsLoaded, 0.001));
    EXPECT_FALSE(isHeard());
}

TEST_F(SoundsTest, ComicsSilenceTheRestAndGiveItBack) {
    Sounds->FadeAllExceptComics(false);
    World.RunFor(0.4);
    EXPECT_EQ(AudioManager::BusVolume("Music"), 0);
    EXPECT_EQ(AudioManager::BusVolume("Comics"), 1);
    Sounds->FadeAllExceptComics(true);
    World.RunFor(0.4);
    EXPECT_EQ(AudioManager::BusVolume("Music"), 1);
}

TEST_F(SoundsTest, AModelLoadsItsClipsWhenTheyAreNeeded) {
    SceneObject& object = SceneObject::Make("Band");
    object.SetActive(false);
    auto& band = object.Add<Band>();
    SetField(band, "_PropertyNames", std::vector<std::string>{"Drum", "Flute"});
    SetField(band, "_Paths", std::vector<std::string>{"Sounds/coin", "Sounds/jump"});
    SetField(band, "_IgnoredProperties", std::vector<std::string>{"Flute"});
    object.SetActive(true);
    EXPECT_EQ(SoundModel::Instance(), &band);
    EXPECT_FALSE(band.Flute);
    ASSERT_TRUE(band.Drum);
    EXPECT_EQ(band.Drum->Length(), 0);
    const Ref<SoundClip> coin = band.Inicialize(band.Drum);
    EXPECT_EQ(coin, Content::Load<SoundClip>("Sounds/coin"));
    EXPECT_EQ(band.Drum, coin);
    EXPECT_EQ(band.Inicialize(coin), coin);
}

TEST_F(SoundsTest, AButtonShowsWhetherOneHearsSomething) {
    SceneObject& object = SceneObject::Make("Music");
    object.SetActive(false);
    auto& button = object.Add<Button>();
    auto& lamp = object.Add<Lamp>();
    auto& toggle = object.Add<ToggleSoundButton>();
    SetField(toggle, "_SoundToggle", Ref<Orvik::StateControls::Toggle::AToggleableBehaviour>(&lamp));
    SetField(toggle, "_MuteOption", ToggleSoundButton::MuteOptions::MuteMusic);
    object.SetActive(true);
    EXPECT_TRUE(lamp.State());
    Sounds->SetMuteAll(true);
    EXPECT_FALSE(lamp.State());
    button.SignalClicked().Dispatch();
    EXPECT_TRUE(Sounds->GetMuteMusic());
    Sounds->SetMuteAll(false);
    EXPECT_FALSE(lamp.State());
    button.SignalClicked().Dispatch();
    EXPECT_TRUE(lamp.State());
}
