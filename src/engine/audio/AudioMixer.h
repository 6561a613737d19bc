#pragma once
#include <array>
#include <map>
#include <set>
#include <string>

#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioManager.h"
#include "engine/audio/SoundGroup.h"
#include "engine/core/Random.h"

namespace Engine {

// The sounds that an AudioManager plays, called voices. Updates the volume, pitch and pan of each one every frame. Only for use within
// engine/audio.
class AudioMixer {
public:
    explicit AudioMixer(AudioManager& manager);
    ~AudioMixer();
    static AudioMixer* Current();  // null if there is no AudioManager

    SoundVoice Play(std::string_view group, const SoundOptions& options);
    template <class Act> void ForEachVoice(std::string_view group, Act act);
    bool IsPlaying(std::string_view group);
    void Stop(std::string_view group);
    std::vector<std::string> PlayingGroups() const;

    void StopVoice(SoundVoice voice);
    void Seek(SoundVoice voice, float seconds);
    void SetVolume(SoundVoice voice, float volume);
    void SetPitch(SoundVoice voice, float pitch);
    bool IsPlaying(SoundVoice voice) const;

    struct Bus {
        std::string Name;
        float Volume, FadeFrom, FadeTo;
        double FadeStartTime = 0, FadeDuration = 0;
        bool IsMuted = false;
    };
    std::vector<Bus>& Buses() { return _buses; }
    Bus* FindBus(std::string_view name);
    void SetMuted(bool muted) { _isMuted = muted; }
    struct MixerValues {
        float Volume = 1, LowPass = 1;
    };
    const MixerValues& Values() const { return _values; }
    void TransitionTo(MixerValues values, float seconds);

    void Update();

private:
    struct Voice {
        std::uint32_t Id = 0;  // 0 while the voice is free; a lower id means an older sound
        Ref<SoundGroup> Group;
        SoundClip* Clip = nullptr;
        int BusIndex = -1;        // index in _buses, -1 without a bus
        bool HasStarted = false;  // false during the delay
        float Volume = 1, VariationPitch = 1;
        float VolumeFactor = 1, PitchFactor = 1;  // set through the SoundVoice
        std::optional<float> Pitch;               // replaces the pitch of the group and the variation
        double StartTime = 0;                     // unscaled time, like all times in this class
        float StartOffset = 0;                    // seconds from the beginning of the clip
        SoundPosition Position;
    };
    struct Group {
        Ref<SoundGroup> Sound;
        int BusIndex;  // index in _buses, -1 without a bus
    };
    struct Listener {  // the main camera
        bool Exists = false;
        Vec3 Position{0}, Right{1, 0, 0};
    };

    Group* FindGroup(std::string_view name);
    const SoundVariation* ChooseVariation(const SoundGroup& group, std::string_view name);
    int ClaimVoice();
    int IndexOf(SoundVoice voice) const;  // -1 if the sound has ended
    void Start(int index);
    void Release(int index);
    void UpdateSource(int index, const Listener& listener);
    void UpdateFades(double now);
    void ReplaceLostCard(double now);
    void WarnUnknown(std::string_view what, std::string_view name);

    AudioManager& _manager;
    AudioDevice& _device;
    double _lastUpdateTime;
    double _nextCardCheck = 0;
    std::map<std::string, Group, std::less<>> _groups;
    std::vector<Bus> _buses;
    std::array<Voice, AudioDevice::SourceCount> _voices;
    std::uint32_t _lastId = 0;
    RandomGenerator _random;                            // separate, so that audio does not affect the game's random numbers
    std::set<std::string, std::less<>> _reportedNames;  // unknown names that were already logged

    MixerValues _values, _transitionFrom, _transitionTo;
    double _transitionStartTime = 0, _transitionDuration = 0;
    float _deviceLowPass = -1;  // last value sent to the device; -1 sends it again
    bool _isMuted = false;
};

}  // namespace Engine
