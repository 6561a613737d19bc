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

// Plays the sounds of an AudioManager. Each sound is a voice, whose volume, pitch and pan are updated in every frame.
class AudioMixer {
public:
    explicit AudioMixer(AudioManager& manager);
    ~AudioMixer();
    static AudioMixer* Current();  // returns null if there is no AudioManager that has woken up

    SoundVoice Play(std::string_view group, const SoundOptions& options);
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
    struct MixSettings {
        float Volume = 1, LowPass = 1;
    };
    const MixSettings& Settings() const { return _settings; }
    void TransitionTo(MixSettings settings, float seconds);

    void Update();

private:
    struct Voice {
        std::uint32_t Id = 0;  // 0 while the voice is free; newer sounds have higher ids
        Ref<SoundGroup> Group;
        SoundClip* Clip = nullptr;
        int BusIndex = -1;        // index in _buses, -1 without a bus
        bool HasStarted = false;  // false until Update() starts the sound
        float Volume = 1, VariationPitch = 1;
        float VolumeFactor = 1, PitchFactor = 1;  // set by SoundVoice::SetVolume() and SetPitch()
        std::optional<float> Pitch;               // replaces the pitch of the group and the variation
        double StartTime = 0;                     // the earliest time at which the sound starts, see Time::UnscaledNow()
        float StartOffset = 0;                    // position in the clip where the sound starts, in seconds
        SoundPosition Position;
    };
    struct GroupEntry {
        Ref<SoundGroup> Group;
        int BusIndex;  // index in _buses, -1 without a bus
    };
    struct Listener {  // the position and direction of the main camera
        bool Exists = false;
        Vec3 Position{0}, Right{1, 0, 0};
    };

    void AddGroup(SoundGroup& group);
    GroupEntry* FindGroup(std::string_view name);
    const SoundVariation* ChooseVariation(const SoundGroup& group, std::string_view name);  // an empty name chooses a random variation
    template <class Act> void ForEachVoice(std::string_view group, Act act);
    int AcquireVoice();
    void PrepareVoice(Voice& voice, const GroupEntry& entry, const SoundVariation& variation, const SoundOptions& options);
    int IndexOf(SoundVoice voice) const;  // returns an index in _voices, or -1 if the sound has ended
    void Start(int index);
    void Release(int index);
    static Listener FindListener();
    void UpdateVoice(int index, double now, const Listener& listener);
    static void UpdatePosition(SoundPosition& position);
    void UpdateSource(int index, const Listener& listener);
    float CurrentVolume(const Voice& voice) const;
    struct SpatialEffect {
        float Volume = 1, Pan = 0;
    };
    SpatialEffect FindSpatialEffect(Vec3 soundPosition, const Listener& listener) const;
    void UpdateBusFades(double now);
    void UpdateMixTransition(double now);
    void UpdateLowPass();
    void ReplaceLostDevice(double now);
    void WarnUnknown(std::string_view what, std::string_view name);

    AudioManager& _manager;
    AudioDevice& _device;
    double _lastUpdateTime;
    double _nextDeviceCheck = 0;
    std::map<std::string, GroupEntry, std::less<>> _groups;
    std::vector<Bus> _buses;
    std::array<Voice, AudioDevice::SourceCount> _voices;  // each voice plays on the source of the device with the same index
    std::uint32_t _lastId = 0;
    RandomGenerator _random;                            // separate, so that audio does not affect the game's random numbers
    std::set<std::string, std::less<>> _reportedNames;  // unknown names that have been logged

    MixSettings _settings, _transitionFrom, _transitionTo;
    double _transitionStartTime = 0, _transitionDuration = 0;
    std::optional<float> _appliedLowPass;  // the value that was last sent to the device; empty forces an update
    bool _isMuted = false;
};

}  // namespace Engine
