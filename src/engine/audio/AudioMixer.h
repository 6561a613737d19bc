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

// The voices of an audio manager, and what each frame makes of their volume, pitch and place. Private to the room.
class AudioMixer {
public:
    explicit AudioMixer(AudioManager& manager);
    ~AudioMixer();
    static AudioMixer* Current();  // none: there is no manager

    SoundVoice Play(std::string_view group, const SoundOptions& options);
    template <class Act> void ForVoices(std::string_view group, Act act);
    bool IsPlaying(std::string_view group);
    void Stop(std::string_view group);
    std::vector<std::string> Playing() const;

    void StopVoice(SoundVoice voice);
    void SetPosition(SoundVoice voice, float seconds);
    void SetVolume(SoundVoice voice, float volume);
    void SetPitch(SoundVoice voice, float pitch);
    bool IsPlaying(SoundVoice voice) const;

    struct Bus {
        std::string Name;
        float Volume, From, To;
        double FadeBegan = 0, FadeSeconds = 0;
        bool IsMuted = false;
    };
    std::vector<Bus>& Buses() { return _buses; }
    Bus* FindBus(std::string_view name);
    void SetMuted(bool muted) { _isMuted = muted; }
    struct Sound {
        float Volume = 1, LowPass = 1;
    };
    const Sound& Now() const { return _now; }
    void TransitionTo(Sound sound, float seconds);

    void Update();

private:
    struct Voice {
        std::uint32_t Number = 0;  // 0: free; later ones are higher
        Ref<SoundGroup> Group;
        SoundClip* Clip = nullptr;
        int Bus = -1;
        bool HasStarted = false;
        float Volume = 1, VariationPitch = 1;
        float LaterVolume = 1, LaterPitch = 1;  // set while it plays
        std::optional<float> Pitch;
        double Begins = 0;   // real time, as all times here
        float Position = 0;  // where it starts
        SoundPlace Place;
    };
    struct Group {
        Ref<SoundGroup> Sound;
        int Bus;
    };
    struct Hearing {  // the main camera, or none
        bool Exists = false;
        Vec3 Position{0}, Right{1, 0, 0};
    };

    Group* FindGroup(std::string_view name);
    const SoundVariation* Choose(const SoundGroup& group, std::string_view name);
    int FreeVoice();
    int IndexOf(SoundVoice voice) const;  // -1: over
    void Start(int index);
    void End(int index);
    void SetVoice(int index, const Hearing& hearing);
    void MoveOn(double now);
    void LookForCard(double now);
    void Warn(std::string_view what, std::string_view name);

    AudioManager& _manager;
    AudioDevice& _device;
    double _clock;  // of the last update
    double _nextLook = 0;
    std::map<std::string, Group, std::less<>> _groups;
    std::vector<Bus> _buses;
    std::array<Voice, AudioDevice::SourceCount> _voices;
    std::uint32_t _lastNumber = 0;
    Generator _generator;  // its own, so that sound never shifts a draw of the game
    std::set<std::string, std::less<>> _unknown;

    Sound _now, _from, _to;
    double _transitionBegan = 0, _transitionSeconds = 0;
    float _heardLowPass = -1;  // what the device was told; nothing yet
    bool _isMuted = false;
};

}  // namespace Engine
