#include <gtest/gtest.h>

#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioManager.h"
#include "engine/audio/SoundGroup.h"
#include "engine/content/Content.h"
#include "engine/platform/ApplicationState.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/Allocations.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

struct Sound {
    float Peak = 0;         // largest absolute sample value
    int ZeroCrossings = 0;  // two for each period of a tone, so this shows the pitch
};

class AudioManagerTest : public testing::Test {
protected:
    AudioManagerTest() { Instantiate(Content::Load<SceneObject>("Audio/Sounds")); }
    // Runs two frames and measures the left channel in the second half of the last one. Before that, volumes may still be changing.
    Sound Listen(double seconds = 0.3) {
        _world.RunFrame(0.05);
        _world.RunFrame(seconds);
        Sound sound;
        const std::span<const float> samples = AudioDevice::Instance().RenderedSamples();  // left and right alternate
        const std::size_t middle = samples.size() / 4 * 2;
        for (std::size_t i = middle; i + 2 < samples.size(); i += 2) {
            sound.Peak = std::max(sound.Peak, std::abs(samples[i]));
            sound.ZeroCrossings += (samples[i] > 0) != (samples[i + 2] > 0);
        }
        return sound;
    }
    TestWorld _world;
};

}  // namespace

TEST_F(AudioManagerTest, AppliesPitchAndVolumeAndRepeatsLoops) {
    SoundVoice voice = AudioManager::Play("low");
    EXPECT_TRUE(voice.IsPlaying());
    const Sound plain = Listen();
    EXPECT_GT(plain.Peak, 0.05f);
    EXPECT_NEAR(plain.ZeroCrossings, 2 * 440 * 0.15, 4);
    _world.RunFrame(5);
    const Allocations allocations;
    _world.RunFor(0.5);
    EXPECT_EQ(allocations.Count(), 0) << "a frame without new sounds allocates no memory";
    EXPECT_NEAR(Listen(0.6).Peak, plain.Peak, 0.01f) << "the loop restarts without a click";
    voice.Stop();
    EXPECT_FALSE(AudioManager::IsPlaying("low"));
    EXPECT_EQ(Listen().Peak, 0);

    AudioManager::Play("low", {.Volume = 3, .Pitch = 2.f});
    const Sound loud = Listen();
    EXPECT_NEAR(loud.Peak, plain.Peak * 3, plain.Peak * 0.1f);
    EXPECT_NEAR(loud.ZeroCrossings, plain.ZeroCrossings * 2, 4);
    AudioManager::Stop("low");
    EXPECT_EQ(Listen().Peak, 0);
}

TEST_F(AudioManagerTest, VoicesEndWhenTheirSoundHasPlayedInGameTime) {
    // The sound "once" lasts half a second and is played at double speed. With the delay, it ends 0.75 seconds after this call.
    SoundVoice voice = AudioManager::Play("once", {.Delay = 0.5f});
    _world.RunFrame(0.25);
    EXPECT_TRUE(AudioManager::IsPlaying("once")) << "a delayed voice counts as playing";
    EXPECT_EQ(Listen(0.1).Peak, 0);
    _world.RunFrame(0.15);
    _world.RunFrame(0.05);
    EXPECT_TRUE(voice.IsPlaying());
    _world.RunFrame(0.25);
    _world.RunFrame(0.01);
    EXPECT_FALSE(voice.IsPlaying());

    voice = AudioManager::Play("once");
    voice.Seek(0.4f);
    _world.RunFrame(0.06);
    _world.RunFrame(0.01);
    EXPECT_FALSE(voice.IsPlaying());
    voice = AudioManager::Play("once");
    voice.Seek(9);
    EXPECT_FALSE(voice.IsPlaying());
}

TEST_F(AudioManagerTest, CompressedSongsPlayWithoutGaps) {
    AudioManager::Play("low");
    const Sound plain = Listen();
    AudioManager::Stop("low");

    SoundVoice song = AudioManager::Play("song");  // a loop with the same tone, compressed to four bits per sample
    for (int i = 0; i < 12; ++i) {
        const Sound sound = Listen();
        EXPECT_NEAR(sound.Peak, plain.Peak, 0.01f) << i;
        EXPECT_NEAR(sound.ZeroCrossings, plain.ZeroCrossings, 2) << i;
    }
    _world.RunFrame(9);
    EXPECT_TRUE(song.IsPlaying()) << "a frame may take longer than the decompressed part of the song";
    EXPECT_NEAR(Listen().Peak, plain.Peak, 0.01f);
    song.Stop();
    EXPECT_EQ(Listen().Peak, 0);

    song = AudioManager::Play("jingle");
    song.Seek(0.2f);
    _world.RunFrame(1.25);
    _world.RunFrame(0.01);
    EXPECT_TRUE(song.IsPlaying());
    _world.RunFrame(0.1);
    _world.RunFrame(0.01);
    EXPECT_FALSE(song.IsPlaying());
}

TEST_F(AudioManagerTest, BusesCanBeMutedAndFadedAndSnapshotsFilterTheSound) {
    EXPECT_EQ(AudioManager::Buses(), (std::vector<std::string>{"Music", "Effects"}));
    EXPECT_EQ(AudioManager::BusVolume("Music"), 0.5f);
    AudioManager::Play("high");
    const float fullPeak = Listen().Peak;
    EXPECT_GT(fullPeak, 0.05f);

    AudioManager::MuteBus("Effects", true);
    EXPECT_EQ(Listen().Peak, 0);
    EXPECT_TRUE(AudioManager::IsPlaying("high")) << "muted voices continue to play";
    AudioManager::FadeBus("Effects", 0.5f, 1);
    _world.RunFrame(0.5);
    EXPECT_NEAR(AudioManager::BusVolume("Effects"), 0.75f, 1e-3f);
    AudioManager::MuteBus("Effects", false);
    AudioManager::MuteAll(true);
    _world.RunFrame(0.6);
    EXPECT_EQ(Listen().Peak, 0);
    AudioManager::MuteAll(false);
    EXPECT_NEAR(Listen().Peak, fullPeak / 2, fullPeak * 0.05f);

    AudioManager::TransitionTo(Content::Load<AudioMixerSnapshot>("Audio/Muffled"), 0.2f);
    _world.RunFrame(0.5);
    EXPECT_LT(Listen().Peak, fullPeak * 0.1f) << "the low-pass filter removes high tones";
    EXPECT_FLOAT_EQ(AudioManager::MixerValue("Volume"), 0.8f);
    AudioManager::SetMixerValue("Volume", 1);
    AudioManager::SetMixerValue("LowPass", 1);
    EXPECT_EQ(AudioManager::MixerValue("Volume"), 1) << "the two mixer values are independent";
    EXPECT_GT(Listen().Peak, fullPeak * 0.3f);
    AudioManager::TransitionTo(Content::Load<AudioMixerSnapshot>("Audio/Normal"), 0);
    EXPECT_NEAR(Listen().Peak, fullPeak / 2, fullPeak * 0.05f);
}

TEST_F(AudioManagerTest, TheMainCameraHearsTheDirectionAndDistanceOfSounds) {
    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    SetField(camera, "_IsMain", true);
    camera.GetTransform().SetPosition({100, 0, 0});
    Transform& runner = SceneObject::Make("Runner").GetTransform();
    runner.SetPosition({145, 0, 0});
    const auto measurePeaks = [this](SoundPosition position) {  // of the left and the right channel
        SoundVoice voice = AudioManager::Play("low", {.Position = position});
        _world.RunFrame(0.05);
        _world.RunFrame(0.3);
        Vec2 peaks(0);
        const std::span<const float> samples = AudioDevice::Instance().RenderedSamples();
        for (std::size_t i = 0; i + 1 < samples.size(); i += 2) peaks = glm::max(peaks, glm::abs(Vec2(samples[i], samples[i + 1])));
        voice.Stop();
        return peaks;
    };
    const Vec2 withoutPosition = measurePeaks({});
    const Vec2 near = measurePeaks(SoundPosition::At({100, 0, 34}));
    const Vec2 far = measurePeaks(SoundPosition::At({100, 0, 47.5f}));
    EXPECT_GT(withoutPosition.x, 0.05f);
    EXPECT_NEAR(near.x, withoutPosition.x, 0.01f);
    EXPECT_NEAR(far.x, withoutPosition.x / 2, 0.01f);
    EXPECT_EQ(measurePeaks(SoundPosition::At({100, 0, 61})), Vec2(0));

    const Vec2 left = measurePeaks(SoundPosition::At({90, 0, 0})), right = measurePeaks(SoundPosition::Following(&runner));
    EXPECT_GT(left.x, left.y * 2);
    EXPECT_GT(right.y, right.x * 2);
    const SoundPosition atRunner = SoundPosition::Following(&runner);
    DestroyNow(&runner.GetSceneObject());
    EXPECT_EQ(measurePeaks(atRunner), right) << "the sound stays at the last position of the destroyed object";
}

TEST_F(AudioManagerTest, UnknownSoundsAreSilentAndTooManyVoicesStopTheOldest) {
    EXPECT_FALSE(AudioManager::Play("").IsPlaying());
    EXPECT_FALSE(AudioManager::Play("nothing").IsPlaying());
    EXPECT_FALSE(AudioManager::Play("nothing").IsPlaying());
    EXPECT_FALSE(AudioManager::Play("once", {.Variation = "b"}).IsPlaying());
    EXPECT_EQ(_world.ConsumeWarnings().size(), 2u);

    const SoundVoice music = AudioManager::Play("low"), first = AudioManager::Play("once"), second = AudioManager::Play("once");
    for (int i = 0; i < 30; ++i) AudioManager::Play("once");
    EXPECT_TRUE(music.IsPlaying());
    EXPECT_FALSE(first.IsPlaying());
    EXPECT_TRUE(second.IsPlaying());
}

TEST(AudioTest, WithoutAnAudioManagerNothingPlays) {
    TestWorld world;
    SoundVoice voice = AudioManager::Play("low");
    voice.Stop();
    AudioManager::Stop("low");
    AudioManager::MuteAll(true);
    EXPECT_FALSE(AudioManager::IsPlaying("low"));
    EXPECT_TRUE(AudioManager::Buses().empty());
}

TEST(AudioTest, WithoutASoundCardThereIsOneWarningAndVoicesStillEnd) {
    TestWorld world;
    if (ReadDeviceInfo().HasAudio) GTEST_SKIP() << "this machine has a sound card";
    ApplicationState::Instance().Setup.Display = HostDisplay::Window;  // only a game with a window opens the sound card
    Instantiate(Content::Load<SceneObject>("Audio/Sounds"));
    const SoundVoice voice = AudioManager::Play("once");
    world.RunFrame(0.1);
    EXPECT_TRUE(voice.IsPlaying());
    world.RunFor(0.6);
    EXPECT_FALSE(voice.IsPlaying());
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"There is no sound device; the game runs without sound."});
}

TEST(AudioTest, EveryShippedSoundHasAnExistingBusAndIsAudible) {
    TestWorld world;
    SceneObject* manager = Instantiate(Content::Load<SceneObject>("Audio/AudioManager"));
    std::vector<SoundGroup*> groups;
    manager->GetAllInTree(groups);
    EXPECT_EQ(groups.size(), Content::LoadAll<SoundClip>("Sounds").size());
    const std::vector<std::string> buses = AudioManager::Buses();
    for (const SoundGroup* group : groups) {
        SCOPED_TRACE(group->Name());
        EXPECT_NE(std::find(buses.begin(), buses.end(), group->Bus()), buses.end());
        constexpr float MinAudibleSeconds = 0.02f;
        for (const SoundVariation& variation : group->Variations())
            EXPECT_TRUE(variation._Clip && variation._Clip->Length() > MinAudibleSeconds);
    }
    EXPECT_EQ(world.ConsumeWarnings().size(), 0u);
}
